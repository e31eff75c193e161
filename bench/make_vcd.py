"""Writes a value change dump of about 180 MB: make_vcd.py FILE SHAPE

Half of the signals are one bit wide and half 32 bits.
"""

import random
import sys

SHAPES = {  # signals, changes of each width in a step, time units between steps
    "mixed": (2000, 30, 1),
    "few-fast": (16, 8, 1),
    "many-slow": (100_000, 30, 1),
    "processor-ps": (1000, 10, 5000),
    "all-fast": (5000, 2500, 5000),
}
LENGTH = 180_000_000


def code(number):
    """The shortest text of printable characters that no other signal has."""
    text = ""
    while True:
        text += chr(33 + number % 94)
        number = number // 94 - 1
        if number < 0:
            return text


def main():
    shape = sys.argv[2]
    signals, changes, spacing = SHAPES[shape]
    signals //= 2  # of each width
    # A few registers of a processor change all the time, and most values are small.
    processor = shape == "processor-ps"
    rng = random.Random(1)
    bits = [code(i) + "\n" for i in range(signals)]
    buses = [" " + code(signals + i) + "\n" for i in range(signals)]
    state = [0] * signals
    with open(sys.argv[1], "w") as dump:
        dump.write("$timescale 1ps $end\n$scope module top $end\n")
        for i in range(signals):
            dump.write(f"$var wire 1 {bits[i].strip()} bit{i} $end\n")
            dump.write(f"$var wire 32 {buses[i].strip()} bus{i} $end\n")
        dump.write("$upscope $end\n$enddefinitions $end\n#0\n$dumpvars\n")
        dump.write("".join("0" + name for name in bits) + "".join("b0" + name for name in buses) + "$end\n")
        time = 0
        while dump.tell() < LENGTH:
            time += spacing
            lines = [f"#{time}\n"]
            if processor:
                changing = {int(signals * rng.random() ** 4) for _ in range(changes)}
            else:
                changing = rng.sample(range(signals), changes)
            for i in changing:
                state[i] ^= 1
                lines.append("01"[state[i]] + bits[i])
                lines.append(f"b{rng.getrandbits(8 if processor else 32):b}{buses[i * 7 % signals]}")
            dump.write("".join(lines))


main()
