#!/usr/bin/env python3
"""Makes a small device database with parts of the newer families, for tests and for tools/example.

usage: make_test_db.py FOLDER

Its pins are made up, so it must never reach an engineer. FOLDER gets the database twice: as the archive Fpga.db,
and unpacked, with the index FpgaDb.xml.

A transceiver's ball is a letter, the bank and the index: T1220 is the positive transmit pin of lane 0 in bank 122.
The balls A1 to A8 are ordinary pins.
"""

import sys
import zipfile
from pathlib import Path

sys.dont_write_bytecode = True
sys.path.insert(0, str(Path(__file__).resolve().parent.parent / "fpga_db"))
from make_fpga_db import POLARITIES, PIN_TYPES, element, write_entry

# family, device, package, speed grade, part; then each quad as bank, type, die, lanes, reference clocks
PARTS = [
    ("kintexu", "xcku095", "ffvb2104", "-2", "xcku095-ffvb2104-2-e",
     [(224, "GTH", "SLR0", 4, 2), (225, "GTH", "SLR0", 4, 2), (128, "GTY", "SLR0", 4, 2)]),
    ("virtexuplus", "xcvu9p", "flga2104", "-2", "xcvu9p-flga2104-2-i",
     [(122, "GTY", "SLR0", 4, 2), (123, "GTY", "SLR0", 4, 2), (124, "GTY", "SLR1", 4, 2),
      (125, "GTY", "SLR1", 4, 2), (126, "GTY", "SLR1", 2, 1)]),
    ("versalprime", "xcvm1802", "vsva2197", "-2MP", "xcvm1802-vsva2197-2MP-e-S",
     [(103, "GTY", "SLR0", 4, 2), (104, "GTY", "SLR0", 4, 2), (202, "GTM", "SLR0", 4, 2)]),
]

BALL_LETTERS = {"TXP": "T", "TXN": "U", "RXP": "R", "RXN": "S", "REFCLKP": "C", "REFCLKN": "D"}


def pin_name(family, kind, role, leg, index):
    if family.startswith("versal"):
        return f"{kind}_{role}{leg}{index}"
    return f"MGTREFCLK{index}{leg}" if role == "REFCLK" else f"M{kind}{role}{leg}{index}"


def pins_of(family, quads):
    for number in range(1, 9):
        yield dict(Name=f"IO_L{number}P_65", Location=f"A{number}", Bank=65, SLR="SLR0", IoType="HP")
    for bank, kind, die, lanes, clocks in quads:
        for role, count in [("TX", lanes), ("RX", lanes), ("REFCLK", clocks)]:
            for index in range(count):
                for leg in POLARITIES:
                    yield dict(Name=f"{pin_name(family, kind, role, leg, index)}_{bank}",
                               Location=f"{BALL_LETTERS[role + leg]}{bank}{index}", Bank=bank, SLR=die, IoType=kind,
                               Polarity=POLARITIES[leg], MgtPinIndex=index, MgtPinType=PIN_TYPES[role])


def main():
    if len(sys.argv) != 2:
        sys.exit(__doc__)
    folder = Path(sys.argv[1])
    folder.mkdir(parents=True, exist_ok=True)
    with zipfile.ZipFile(folder / "Fpga.db", "w") as archive:
        index = ""
        for family, device, package, grade, part, quads in PARTS:
            kinds = " ".join(sorted({kind for _, kind, *_ in quads}))
            entry = element("Fpga", dict(Device=device, Package=package, SpeedGrade=grade, TileType=kinds, Part=part))
            index += f'<Family Name="{family}">\n{entry}</Family>\n'
            pins = "".join(element("Pin", pin) for pin in pins_of(family, quads))
            write_entry(archive, part + ".xml", f"<Fpga>\n{pins}</Fpga>\n")
        write_entry(archive, "FpgaDb.xml", f"<FpgaDb>\n{index}</FpgaDb>\n")
        archive.extractall(folder)


if __name__ == "__main__":
    main()
