#!/usr/bin/python3 -B
"""A day's work: 300 captures in a row, each shown in the viewer, then 100 times opening and closing the project.

Wanted after the last of each, against the twentieth: the program and ZpServer have no more threads and open
files, and at most a tenth more memory; no more files lie on the disk; a round takes at most 1.5 times as long.
Ends with a failure when a figure is missed. The window is painted off screen; --show puts it on your display.
"""

import os
import re
import statistics
import subprocess
import sys
import time
from pathlib import Path

sys.path.insert(0, str(Path(__file__).resolve().parents[1] / "src/automation/tests"))
from program import BUNDLE, COUNT, Bench, count_at, ok, pb

WARM = 20  # rounds
IDLE_THREADS_END = 30  # seconds
TRIGGER_POSITION = 200


class BenchWithWindow(Bench):
    """Project, server's folder, settings and temporary files all lie below its folder."""

    def start(self, command, **how):
        (self.folder / "tmp").mkdir(exist_ok=True)
        self.environment["TMPDIR"] = str(self.folder / "tmp")
        if "--show" in sys.argv:
            self.environment["DISPLAY"] = os.environ["DISPLAY"]
            self.environment["XAUTHORITY"] = os.environ.get("XAUTHORITY", str(Path.home() / ".Xauthority"))
        else:
            self.environment["QT_QPA_PLATFORM"] = "offscreen"
        return super().start(command, stderr=subprocess.DEVNULL, **how)  # a line for each export

    def command_line(self):
        return [BUNDLE / "bin/ZembrelDashboard", f"-python_api:{self.port}"]


def expect_in_viewer(app, value):
    """The viewer itself tells what it shows at the trigger."""
    ok(app.SetExportWavesSamples(type=pb.WavesExportSamples.VisibleSamples))
    ok(app.SetExportWavesFormat(type=pb.WavesExportFormat.Csv))
    ok(app.SetExportWavesRadix(type=pb.WavesExportRadix.Hex))
    *_, last = app.ExportWaves()
    shown = count_at(ok(last).filename, TRIGGER_POSITION)
    os.remove(last.filename)
    assert int(shown, 16) == value, f"The viewer shows {shown}, not {value:02X}."


def capture(app, value):
    ok(app.SetTriggerOperation(signalName=COUNT, operation="==", value1=f"{value:02X}"))
    app.capture("Counter")
    expect_in_viewer(app, value)


def open_and_close(bench, stored_value):
    bench.open_example()
    expect_in_viewer(bench.app, stored_value)
    ok(bench.app.ProjectFile(close=True))


def held_by(name, process):
    status = Path(f"/proc/{process.pid}/status").read_text()
    figure = lambda key: int(re.search(key + r":\s*(\d+)", status)[1])
    return {f"{name}, threads": figure("Threads"),
            f"{name}, open files": len(os.listdir(f"/proc/{process.pid}/fd")),
            f"{name}, memory in KiB": figure("VmRSS") + figure("VmSwap")}


def least_held(bench):
    """The least within two seconds: a heartbeat or a thread that is just ending doesn't count."""
    looks = []
    for _ in range(20):
        time.sleep(0.1)
        looks.append(held_by("program", bench.program) | held_by("ZpServer", bench.probe) |
                     {"files and folders": sum(len(folders + files) for _, folders, files in os.walk(bench.folder))})
    return {name: min(look[name] for look in looks) for name in looks[0]}


def held_at_rest(bench):
    """Threads are counted when the pools have given up their idle ones; all else before any cache is dropped."""
    figures = least_held(bench)
    time.sleep(IDLE_THREADS_END)
    return figures | {name: count for name, count in least_held(bench).items() if "threads" in name}


def stays_level(bench, title, rounds, work):
    milliseconds, figures = [], []
    for number in range(1, rounds + 1):
        start = time.perf_counter()
        work(number)
        milliseconds.append((time.perf_counter() - start) * 1000)
        if number in (WARM, rounds):
            figures.append(held_at_rest(bench) | {"a round in ms": round(statistics.median(milliseconds[-WARM:]))})

    print(f"{title:28}{f'after {WARM}':>10}{f'after {rounds}':>11}")
    level = True
    for name, early in figures[0].items():
        late = figures[1][name]
        reached = late <= early * (1.1 if "memory" in name else 1.5 if "round" in name else 1)
        print(f"  {name:26}{early:10}{late:11}{'' if reached else '   MISSED'}", flush=True)
        level &= reached
    return level


def main():
    with BenchWithWindow() as bench:
        bench.open_example()
        captures = stays_level(bench, "Captures", 300, lambda number: capture(bench.app, number % 256))
        ok(bench.app.ProjectFile(save=True))
        ok(bench.app.ProjectFile(close=True))
        projects = stays_level(bench, "Opening and closing", 100, lambda _: open_and_close(bench, 300 % 256))
    return 0 if captures and projects else 1


if __name__ == "__main__":
    sys.exit(main())
