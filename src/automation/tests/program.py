"""The built program and simulated servers, as a Python client meets them. For tests and benchmarks.

ZEMBREL_BUNDLE names the program's folder, if that isn't the one of ./run.
"""

import contextlib
import csv
import hashlib
import os
import random
import re
import shutil
import socket
import subprocess
import sys
import tempfile
import time
from pathlib import Path

import grpc

SOURCES = Path(__file__).resolve().parents[3]
BUNDLE = Path(os.environ.get("ZEMBREL_BUNDLE", SOURCES / "build/release/ZembrelDashboard")).resolve()
PATIENCE = 60  # seconds
COUNT = "count[7..0]"  # a probe of the example

for proxy in ("grpc_proxy", "https_proxy", "http_proxy"):
    os.environ.pop(proxy, None)


def readme_lines(language):
    section = (SOURCES / "README.md").read_text().split("## Driving it from Python")[1]
    return re.search(f"```{language}\n(.*?)```", section, re.DOTALL)[1]


def make_bindings(folder):
    Path(folder, "proto").symlink_to(SOURCES / "proto")
    subprocess.run(readme_lines("sh"), shell=True, cwd=folder, check=True)


with tempfile.TemporaryDirectory() as bindings:
    make_bindings(bindings)
    sys.path.insert(0, bindings)
    import Python_pb2 as pb
    import Python_pb2_grpc


def eventually(condition):
    limit = time.monotonic() + PATIENCE
    while not condition():
        if time.monotonic() > limit:
            raise TimeoutError("The condition never held.")
        time.sleep(0.02)


def ok(reply):
    result = reply if isinstance(reply, pb.Success) else reply.success
    assert result.success and result.errCode == 0, result
    return reply


def count_at(path, sample):
    with open(path) as file:
        return next(row[COUNT].upper() for row in csv.DictReader(file) if row["# Sample Nr"] == str(sample))


class Client:
    """client.SelectCaptureUnit(name="Counter"). Each has a connection of its own."""

    CALLS = pb.DESCRIPTOR.services_by_name["PythonGrpc"].methods_by_name

    def __init__(self, port):
        options = [("grpc.use_local_subchannel_pool", 1), ("grpc.initial_reconnect_backoff_ms", 100),
                   ("grpc.max_reconnect_backoff_ms", 100)]
        self.channel = grpc.insecure_channel(f"127.0.0.1:{port}", options)
        self.stub = Python_pb2_grpc.PythonGrpcStub(self.channel)

    def __getattr__(self, name):
        call, request = getattr(self.stub, name), getattr(pb, self.CALLS[name].input_type.name)
        if isinstance(call, (grpc.StreamUnaryMultiCallable, grpc.StreamStreamMultiCallable)):
            return lambda requests=(): call(iter(requests), timeout=PATIENCE)
        return lambda **fields: call(request(**fields), timeout=PATIENCE)

    def upload(self, name, content):
        return self.ProjectFileSend([pb.ProjectFileSendRequest(startOfFile=at == 0, fileName=name,
                                                               data=content[at:at + 1001])
                                     for at in range(0, len(content), 1001)])

    def capture(self, unit, **how):
        ok(self.CaptureStart(cuName=unit, **how))
        eventually(lambda: self.GetCaptureState().state == "Done")


class Bench(contextlib.ExitStack):
    """A folder with a copy of the example, a probe server, and the program. All of it goes at the end."""

    def __init__(self):
        super().__init__()
        self.folder = Path(self.enter_context(tempfile.TemporaryDirectory(prefix="Test - 1 "))).resolve()
        shutil.copytree(SOURCES / "examples", self.folder / "examples", ignore=shutil.ignore_patterns("*_CC.*"))
        self.project = self.folder / "examples/first_capture/first_capture.vpf"
        self.environment = {name: value for name, value in os.environ.items()
                            if not name.startswith(("XDG_", "QT_")) and not name.endswith("DISPLAY")}
        self.environment.update(HOME=str(self.folder), XDG_RUNTIME_DIR=str(self.folder),
                                XDG_CONFIG_DIRS=str(self.folder), ZP_SERVER_OWNER=str(os.getpid()))
        try:
            self.probe, self.environment["ZP_SERVER_ADDRESS"] = self.start_server()
            self.start_program()
        except BaseException:
            self.close()
            raise

    def start(self, command, **how):
        process = self.enter_context(subprocess.Popen(command, env=self.environment, cwd=self.folder, text=True, **how))
        self.callback(process.kill)
        return process

    def start_server(self, *options):
        for _ in range(5):
            address = "127." + ".".join(str(random.SystemRandom().randrange(2, 255)) for _ in range(3))
            server = self.start([BUNDLE / "Helpers/ZpServer", "--address", address, *options],
                                stdin=subprocess.PIPE, stdout=subprocess.PIPE)
            if server.stdout.readline() == "ready\n":
                return server, address
        raise RuntimeError("ZpServer doesn't start.")

    def command_line(self):
        return [BUNDLE / "bin/ZembrelDashboard", "-ui_mode", "headless", f"-python_api:{self.port}"]

    def start_program(self):
        # While this socket is bound, the system gives the port to nobody else.
        with socket.socket() as reserved:
            reserved.setsockopt(socket.SOL_SOCKET, socket.SO_REUSEADDR, 1)
            reserved.bind(("127.0.0.1", 0))
            self.port = reserved.getsockname()[1]
            self.program = self.start(self.command_line())
            self.app = self.client()

    def client(self):
        client = Client(self.port)
        self.callback(client.channel.close)
        client.stub.Ping(pb.PingRequest(), wait_for_ready=True, timeout=PATIENCE)
        return client

    def client_process(self, lines):
        """A client that can be killed. Returns once the lines have printed something."""
        start = f"import sys, time; sys.path.insert(0, {str(Path(__file__).parent)!r}); from program import *\n"
        process = self.start([sys.executable, "-B", "-c", f"{start}app = Client({self.port})\n{lines}"],
                             stdout=subprocess.PIPE)
        assert process.stdout.readline()
        return process

    def open_example(self):
        ok(self.app.ProjectFile(open=True, fileName=str(self.project)))
        eventually(lambda: self.app.IpValid().valid)
        ok(self.app.SelectCaptureUnit(name="Counter"))

    def take_appliance_session(self, name="appliance"):
        """On a new appliance. Answers the session's folder."""
        folder = self.folder / name
        (folder / "cfg").mkdir(parents=True)
        accounts = folder / "cfg/UserAccounts.xml"
        accounts.touch(0o600)
        accounts.write_text('<UserAccounts><UserAccount userName="ann" password="%s"/></UserAccounts>'
                            % hashlib.sha512(b"secret").hexdigest())
        self.appliance, self.appliance_address = self.start_server("--appliance", "--serial", name,
                                                                    "--folder", folder)
        ok(self.log_in("secret"))
        ok(self.app.SessionConnection(connect=True, uuid=1))
        return folder / "home/ann/1"

    def log_in(self, password):
        return self.app.VantelConnection(connect=True, ipAddress=self.appliance_address, userName="ann",
                                         userPassword=password)


def tell(server, option):
    print(option, file=server.stdin, flush=True)
    assert server.stdout.readline() == "ok\n"


def write_noise(path, mebibytes):
    """What doesn't shrink on the way."""
    noise = os.urandom(1 << 20)
    with open(path, "wb") as file:
        for _ in range(mebibytes):
            file.write(noise)
