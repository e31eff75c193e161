"""Writes a value change dump of about 180 MB: make_vcd.py FILE SIGNALS SPACING

Half of the signals are one bit wide and half 32 bits; there are 150,000 time steps with 60 changes each,
SPACING time units apart.
"""

import random
import sys

STEPS = 150_000
CHANGES = 30  # of each width in a step


def code(number):
    """The shortest text of printable characters that no other signal has."""
    text = ""
    while True:
        text += chr(33 + number % 94)
        number = number // 94 - 1
        if number < 0:
            return text


def main():
    signals = int(sys.argv[2]) // 2  # of each width
    spacing = int(sys.argv[3])
    rng = random.Random(1)
    bits = [code(i) + "\n" for i in range(signals)]
    buses = [" " + code(signals + i) + "\n" for i in range(signals)]
    state = [0] * signals
    with open(sys.argv[1], "w") as dump:
        dump.write("$timescale 1ns $end\n$scope module top $end\n")
        for i in range(signals):
            dump.write(f"$var wire 1 {bits[i].strip()} bit{i} $end\n")
            dump.write(f"$var wire 32 {buses[i].strip()} bus{i} $end\n")
        dump.write("$upscope $end\n$enddefinitions $end\n#0\n$dumpvars\n")
        dump.write("".join("0" + name for name in bits) + "".join("b0" + name for name in buses) + "$end\n")
        for time in range(1, STEPS + 1):
            lines = [f"#{time * spacing}\n"]
            for i in rng.sample(range(signals), CHANGES):
                state[i] ^= 1
                lines.append("01"[state[i]] + bits[i])
                lines.append(f"b{rng.getrandbits(32):b}{buses[i * 7 % signals]}")
            dump.write("".join(lines))


main()
