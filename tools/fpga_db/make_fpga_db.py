#!/usr/bin/env python3
"""Makes the device database that the program starts with.

usage: make_fpga_db.py SYMBOLS DATABASE

SYMBOLS is the folder of the Debian package kicad-symbols, whose schematic symbols name every pin of many
7-series parts. DATABASE is the archive to write. An archive that comes from somewhere else is left alone.
For newer families see export_fpga_db.tcl.
"""

import hashlib
import os
import re
import sys
import zipfile
from pathlib import Path
from xml.sax.saxutils import quoteattr

MADE_HERE = "Made by the build of ZembrelDashboard from "  # stands as a comment in the archives of this script

# symbol file, family code, devices as a pattern, speed grades that exist as parts of their own.
# Devices with several dies stay out: the symbols don't tell which die holds a bank.
DEVICES = [
    ("FPGA_Xilinx_Artix7.kicad_sym", "artix7", r"XC7A\d+T", ["-1", "-2", "-2L", "-3"]),
    ("FPGA_Xilinx_Kintex7.kicad_sym", "kintex7", r"XC7K\d+T", ["-1", "-2", "-2L", "-3"]),
    ("FPGA_Xilinx_Virtex7.kicad_sym", "virtex7", r"XC7V(585|X330|X415|X485|X550|X690)T", ["-1", "-2", "-2L", "-3"]),
    ("FPGA_Xilinx_Virtex7.kicad_sym", "virtex7", r"XC7VX980T", ["-1", "-2", "-2L"]),
]

SYMBOL = re.compile(r'^  \(symbol "([^"-]+)-([^"]+)"(.*?)^  \)', re.MULTILINE | re.DOTALL)
PIN = re.compile(r'\(pin .*?\(name "([^"]*)".*?\(number "([^"]*)"', re.DOTALL)

IO_PIN = re.compile(r"IO_.*_(\d+)$")
LANE_PIN = re.compile(r"MGT([HPX])([RT]X)([NP])([0-3])_(\d+)$")
CLOCK_PIN = re.compile(r"MGTREFCLK([01])([NP])_(\d+)$")

PIN_TYPES = {"TX": 0, "RX": 1, "REFCLK": 2}
POLARITIES = {"P": 0, "N": 1}


def element(name, attributes):
    return "<%s %s/>\n" % (name, " ".join("%s=%s" % (key, quoteattr(str(value))) for key, value in attributes.items()))


def bank_types(names):
    """What kind of pins a bank holds; the banks left out are high-range banks."""
    types = {}
    for name in names:
        if match := LANE_PIN.match(name):
            types[match[5]] = "GT" + match[1]
        elif "_VRP_" in name:  # only high-performance banks have pins for reference resistors
            types[IO_PIN.match(name)[1]] = "HP"
    return types


def transceiver_role(name):
    if match := LANE_PIN.match(name):
        _, direction, polarity, index, _ = match.groups()
    elif match := CLOCK_PIN.match(name):
        index, polarity, _ = match.groups()
        direction = "REFCLK"
    else:
        return {}
    return dict(Polarity=POLARITIES[polarity], MgtPinIndex=index, MgtPinType=PIN_TYPES[direction])


def read_pins(symbol):
    """The pins that carry signals of a design. A ball that is drawn twice counts once."""
    names = {ball: name for name, ball in PIN.findall(symbol)}
    types = bank_types(names.values())
    for ball, name in names.items():
        if match := IO_PIN.match(name) or LANE_PIN.match(name) or CLOCK_PIN.match(name):
            bank = match[match.lastindex]
            yield dict(Name=name, Location=ball, Bank=bank, SLR="", IoType=types.get(bank, "HR"),
                       **transceiver_role(name))


def make_database(symbols, archive):
    families = {}
    for file, family, devices, grades in DEVICES:
        for device, package, symbol in SYMBOL.findall((symbols / file).read_text(encoding="utf-8")):
            if not re.fullmatch(devices, device):
                continue
            pins = list(read_pins(symbol))
            if not pins:
                sys.exit("%s: no pins found for %s-%s" % (symbols / file, device, package))
            tile_types = sorted({pin["IoType"] for pin in pins if pin["IoType"].startswith("GT")})
            pin_file = "<Fpga>\n" + "".join(element("Pin", pin) for pin in pins) + "</Fpga>\n"
            for grade in grades:
                part = (device + package).lower() + grade
                families.setdefault(family, []).append(
                    dict(Device=device.lower(), Package=package.lower(), SpeedGrade=grade,
                         TileType=" ".join(tile_types), Part=part))
                write_entry(archive, part + ".xml", pin_file)

    index = "".join('<Family Name="%s">\n%s</Family>\n' % (family, "".join(element("Fpga", part) for part in parts))
                    for family, parts in families.items())
    write_entry(archive, "FpgaDb.xml", "<FpgaDb>\n" + index + "</FpgaDb>\n")


def write_entry(archive, name, text):
    # Without a time of their own, the same symbols always give the same archive.
    archive.writestr(zipfile.ZipInfo(name), text, zipfile.ZIP_DEFLATED)


def comment_of(database):
    try:
        with zipfile.ZipFile(database) as archive:
            return archive.comment.decode(errors="replace")
    except (OSError, zipfile.BadZipFile):
        return ""


def main():
    if len(sys.argv) != 3:
        sys.exit(__doc__)
    symbols, database = Path(sys.argv[1]), Path(sys.argv[2])

    sources = hashlib.sha256()
    for source in [Path(__file__), *sorted({symbols / file for file, *_ in DEVICES})]:
        sources.update(source.read_bytes())
    comment = MADE_HERE + sources.hexdigest()

    if database.exists():
        found = comment_of(database)
        if found == comment:
            return
        if not found.startswith(MADE_HERE):
            print("%s comes from somewhere else and stays as it is." % database)
            return

    unfinished = database.with_name(database.name + ".new")
    with zipfile.ZipFile(unfinished, "w") as archive:
        make_database(symbols, archive)
        archive.comment = comment.encode()
    os.replace(unfinished, database)


if __name__ == "__main__":
    main()
