#!/usr/bin/python3 -B
"""The automation server as a Python client sees it, in a fresh program.

Wanted: GetCaptureState takes at most three times as long as Ping, and fetching 1 GiB raises the program's
memory by less than 64 MiB.
"""

import re
import statistics
import sys
import time
from pathlib import Path

sys.path.insert(0, str(Path(__file__).resolve().parents[1] / "src/automation/tests"))
from program import Bench, ok, pb, write_noise


def seconds(work):
    start = time.perf_counter()
    work()
    return time.perf_counter() - start


def mebibytes(process, figure):
    return int(re.search(figure + r":\s*(\d+)", Path(f"/proc/{process.pid}/status").read_text())[1]) / 1024


with Bench() as bench:
    bench.open_example()
    stub, ping, empty = bench.app.stub, pb.PingRequest(), pb.Empty()
    pairs = [(seconds(lambda: stub.Ping(ping)), seconds(lambda: stub.GetCaptureState(empty))) for _ in range(2000)]
    pinging, asking = map(statistics.median, zip(*pairs))
    print(f"Ping {pinging * 1e6:.0f} us, GetCaptureState {asking * 1e6:.0f} us: {asking / pinging:.2f} times")

with Bench() as bench:
    write_noise(bench.take_appliance_session() / "large", 1024)
    Path(f"/proc/{bench.program.pid}/clear_refs").write_text("5")  # the peak counts from now
    before = mebibytes(bench.program, "VmRSS")
    start, fetched = time.perf_counter(), 0
    for number, piece in enumerate(bench.app.stub.GetVantelFile(pb.GetVantelFileRequest(fileName="HOME/ann/1/large"))):
        fetched += len(ok(piece).data)
        if number == 2000:
            time.sleep(3)  # the appliance is ahead of the client
    print(f"{fetched >> 20} MiB in {time.perf_counter() - start - 3:.1f} s: "
          f"{mebibytes(bench.program, 'VmHWM') - before:.1f} MiB more memory")
