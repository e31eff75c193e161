"""Python clients against the built program. The samples follow from docs/simulated-probe.md."""

import os
import queue
import socket
import subprocess
import sys
import time
import unittest
import zlib
from concurrent.futures import ThreadPoolExecutor
from pathlib import Path

import grpc
from program import (COUNT, PATIENCE, Bench, Client, count_at, eventually, make_bindings, ok, pb, readme_lines, tell,
                     write_noise)

INVALID_ARGUMENTS = 0x80029001
NOT_FOUND = 0x80029004


class Case(unittest.TestCase):
    def setUp(self):
        self.bench = self.enterContext(Bench())
        self.app = self.bench.app

    def assertFails(self, reply, code, text):
        result = reply if isinstance(reply, pb.Success) else reply.success
        self.assertEqual((result.success, result.errCode & 0xFFFFFFFF), (False, code & 0xFFFFFFFF), result)
        self.assertIn(text, result.errMsg)

    def assertEnds(self):
        self.assertEqual(self.bench.program.wait(PATIENCE), 0)

    def message_stream(self, client):
        requests = queue.Queue()
        self.addCleanup(requests.put, None)
        return requests, client.MsgStream(iter(requests.get, None))

    def subscribe(self, client):
        requests, replies = self.message_stream(client)
        requests.put(pb.MsgStreamRequest(start=True))
        self.assertEqual(next(replies), pb.MsgStreamReply(started=True))
        return requests, replies

    def wait_for_close(self):
        client = self.bench.client()
        waiting = client.stub.WaitGuiClosed.future(pb.WaitGuiClosedRequest(timeout=-1))
        self.assertTrue(client.WaitGuiClosed(timeout=10).timeout)
        return waiting


class Capturing(Case):
    def test_from_start_to_end(self):
        app = self.app
        _, pushes = self.subscribe(app)
        ok(app.ProjectFile(open=True, fileName=str(self.bench.project)))
        while not next(pushes).ipLinkState[0].linkUp:
            pass
        self.assertTrue(app.IpLinkUp().up)
        eventually(lambda: app.IpValid().valid)
        ok(app.SelectCaptureUnit(name="Counter"))
        ok(app.SetTriggerOperation(signalName=COUNT, operation="==", value1="7E"))
        ok(app.SetTriggerPosition(value=33))
        app.capture("Counter")
        ok(app.SetExportWavesFormat(type=pb.WavesExportFormat.Csv))
        ok(app.SetExportWavesRadix(type=pb.WavesExportRadix.Hex))
        *progress, last = map(ok, app.ExportWaves())
        self.assertTrue(progress and not any(reply.filename for reply in progress))
        self.assertEqual(last.progress, 100)
        self.assertEqual(count_at(last.filename, 33), "7E")
        self.assertEqual((app.GetStoredCaptures().value, app.GetTransferProgress().value), (1, 100))

        *_, last = app.ExportWaves(waveNames=["carry", COUNT])
        with open(ok(last).filename) as file:
            self.assertNotIn("ramp", file.read())
        ok(app.SetExportWavesSamples(type=pb.WavesExportSamples.RangeOfSamples))
        ok(app.SetExportWavesRange(range="5000-6000"))
        *_, last = replies = list(app.ExportWaves())
        self.assertFails(last, -1, "Failed to export the database.\nThe selected samples are exceeding")
        self.assertFalse(any(reply.filename for reply in replies))

        waiting = self.wait_for_close()
        ok(app.Close())
        self.assertFalse(waiting.result().timeout)
        self.assertEnds()

    def test_the_lines_of_the_readme(self):
        make_bindings(self.bench.folder)
        (self.bench.folder / "capture.py").write_text(readme_lines("python"))
        path = subprocess.check_output([sys.executable, "capture.py", f"localhost:{self.bench.port}"],
                                       cwd=self.bench.folder, text=True, timeout=PATIENCE,
                                       env=os.environ | {"http_proxy": "http://127.0.0.1:9"})  # where nobody listens
        self.assertEqual(count_at(path.strip(), 200), "C3")

    def test_controls_captures(self):
        app = self.app
        self.bench.open_example()
        self.assertFails(app.CaptureStart(cuName="Nobody"), -1, "Failed to select capture unit Nobody")
        self.assertFails(app.CaptureStartMulti(), -2, "Failed to start captures.")
        tell(self.bench.probe, "--refuse CaptureStartStop:1")
        self.assertFails(app.CaptureStart(cuName="Counter"), -2,
                         "Failed to start capture.\nCaptureStartStop is refused")
        ok(app.SetManualDataDownload(enable=True))
        ok(app.CaptureConfig(cuName="Counter"))
        app.capture("Counter", forced=True)
        ok(app.SetTriggerOperation(signalName=COUNT, operation="==", value1="4D"))
        app.capture("Counter")
        ok(app.SetExportWavesFormat(type=pb.WavesExportFormat.Csv))
        self.assertFails(list(app.ExportWaves())[-1], -1, "waves of the last capture")
        ok(app.CaptureDownloadData(name="Counter"))
        eventually(lambda: app.GetCaptureState().state == "Done")
        self.assertEqual(count_at(ok(list(app.ExportWaves())[-1]).filename, 200), "4D")

        ok(app.SetTriggerOperation(signalName=COUNT, operation="==", value1="RR"))  # never
        ok(app.CaptureStart(cuName="Counter"))
        self.assertFails(app.CaptureStart(cuName="Counter"), -1, "already running")
        ok(app.CaptureStop(name="Counter"))
        eventually(lambda: "aborted" in app.GetCaptureState().state)
        ok(app.CaptureStartMulti(cuNames=["", "Counter", "Packets"]))
        eventually(lambda: app.GetCaptureState().state == "Waiting for trigger...")
        ok(app.CaptureStopMulti())
        eventually(lambda: "aborted" in app.GetCaptureState().state)

    def test_a_close_cancels_the_export(self):
        app = self.app
        # Its table has hundreds of millions of lines, of which nobody wants to see the end.
        dump = self.bench.project.with_name("long.vcd")
        dump.write_text("$var wire 1 a top $end\n$enddefinitions $end\n#0\n0a\n#300000000\n1a\n")
        before = dump.read_bytes()
        self.bench.project.write_text(self.bench.project.read_text().replace('SdfFile=""', f'SdfFile="{dump}"', 1))
        self.bench.open_example()
        ok(app.SetExportWavesFormat(type=pb.WavesExportFormat.Vcd))
        self.assertEqual(ok(list(app.ExportWaves())[-1]).filename, str(dump.with_name("long_export.vcd")))
        self.assertEqual(dump.read_bytes(), before)

        table = dump.with_suffix(".csv")
        table.write_text("an earlier export")
        ok(app.SetExportWavesFormat(type=pb.WavesExportFormat.Csv))
        export = app.ExportWaves()
        next(export)
        ok(app.Close())
        self.assertFalse(app.WaitGuiClosed(timeout=-1).timeout)
        self.assertFails(list(export)[-1], -1, "Failed to export")
        self.assertEnds()
        self.assertEqual(table.read_text(), "an earlier export")

    def test_names_raw_files_in_a_folder_with_a_dash(self):
        self.bench.open_example()
        self.assertFails(self.app.ExportRawWaves(), -1, "not found")
        files = [self.bench.project.with_suffix("") / f"cu0_dg0.raw{kind}" for kind in "dit"]
        files[0].parent.mkdir(exist_ok=True)
        for file in files:
            file.touch()
        self.assertEqual(ok(self.app.ExportRawWaves()).fileName, [str(file) for file in files])


class Calls(Case):
    def call_all(self):
        replies = {}
        for name in sorted(set(Client.CALLS.keys()) - {"Close"}):
            reply = getattr(self.app, name)()  # raises unless the status is OK
            replies[name] = list(reply) if isinstance(reply, grpc.Call) else reply
        self.assertEqual(len(replies), 75)
        return replies

    def test_all_answer_with_a_project_and_without(self):
        replies = self.call_all()
        for name in ("SelectedCaptureUnit", "SelectedDataGroup", "GetCaptureState", "GetExportWavesRange",
                     "GetStoredSamples", "ProjectFile", "SelectedEquation"):
            self.assertEqual(replies[name].ByteSize(), 0, name)
        self.assertEqual(replies["GetCrossTriggering"].type, pb.PassThrough)
        self.assertEqual(replies["GetExportWavesFormat"].type, pb.WavesExportFormat.Raw)
        self.assertFails(replies["SetTriggerPosition"], -1, "No project defined.")
        self.assertFails(replies["RemoveAllTriggers"], 0x80029005, "No capture unit selected.")
        self.assertFails(replies["AddTrigger"], -1, 'Unknown context "add"\nSelect a capture unit first.')
        for name in ("ExportWaves", "GetProbes"):
            self.assertFails(*replies[name], -1, "No project defined.")
        self.assertFalse(self.app.ProjectFile(open=True, fileName="/missing.vpf").success)

        self.bench.open_example()
        self.call_all()
        ok(self.app.SelectCaptureUnit(name="Packets"))
        self.call_all()
        ok(self.app.Close())
        self.assertEnds()

    def test_reads_back_what_was_set(self):
        app = self.app
        self.bench.open_example()
        ok(app.SelectCaptureUnit(name='"Packets"'))
        word = {"name": "word[2..0]"}
        for setting, question, fields in [
            ("TransferMode", {}, {"type": pb.TransferType.Stream}),
            ("SamplesPerCapture", {}, {"value": 5000}),
            ("NrOfCaptures", {}, {"value": 3}),
            ("TriggerPosition", {}, {"value": 77}),
            ("ManualDataDownload", {}, {"enable": True}),
            ("DisableWaveEncoding", {}, {"enable": True}),
            ("TriggerCounter", {"type": pb.Trigger}, {"enable": True, "value": 9}),
            ("TriggerCounter", {"type": pb.Qualification}, {"enable": True, "value": 4}),
            ("CrossTriggering", {}, {"type": pb.Slave}),
            ("ExportWavesRange", {}, {"range": "1-2, 4"}),
            *(("ExportWavesSamples", {}, {"type": number}) for number in pb.WavesExportSamples.Type.values()),
            *(("ExportWavesFormat", {}, {"type": number}) for number in pb.WavesExportFormat.Type.values()
              if number != pb.WavesExportFormat.Bin),
            *(("ExportWavesRadix", {}, {"type": number}) for number in pb.WavesExportRadix.Type.values()),
            ("TriggerRadix", word, {"radix1": "dec"}),
            ("TriggerOperation", word, {"operation": " >", "value1": "2", "value2": ""}),
            ("TriggerOperation", word, {"operation": "[...]", "value1": "2", "value2": "5"}),
            ("TriggerRadix", word, {"radix1": "hex", "radix2": "bin"}),
        ]:
            with self.subTest(setting, **fields):
                target = {"signalName": word["name"]} if question is word else question
                getattr(app, "Set" + setting)(**target, **fields)
                reply = getattr(app, "Get" + setting)(**question)
                self.assertEqual({field: getattr(reply, field) for field in fields}, fields)
        for enable in (False, True):
            ok(app.SetTriggerSignalEnable(signalName=word["name"], enable=enable))
            self.assertEqual(ok(app.GetTriggerSignalEnable(**word)).enabled, enable)
        ok(app.SelectEquation(function=pb.SelectEquationInfo.OR))
        ok(app.AddTrigger(name=f"{word['name']} valid"))
        for field in ("andInvert", "orInvert", "combineType", "combineInvert", "useQualification"):
            ok(app.SetOutputEquation(**{field: 1}))
            self.assertEqual(ok(app.GetOutputEquation()).outputEquation, pb.OutputEquation(**{field: 1}))
        self.assertEqual(ok(app.SetSamplesPerCapture(value=4096)).value, 4096)
        self.assertFails(app.SetExportWavesFormat(type=pb.WavesExportFormat.Bin), -1, "binary")
        self.assertFails(app.SetCrossTriggering(type=7), -1, "type '' is invalid")
        for given, held in (1000, 256), (0, 1):
            ok(app.SetTriggerCounter(enable=True, value=given))
            self.assertEqual(app.GetTriggerCounter().value, held)

    def test_ranges_are_those_of_the_settings_that_stay(self):
        app = self.app
        self.bench.open_example()
        ok(app.SetTransferMode(type=pb.TransferType.Stream))
        ok(app.SetSamplesPerCapture(value=5000))
        ok(app.SelectCaptureUnit(name="Packets"))
        ranges = ok(app.GetCaptureRange(cuName="Counter", transferType=pb.TransferType(type=pb.TransferType.Stream)))
        self.assertEqual((ranges.samplesPerCapture, ranges.triggerPositionRange.max), (5000, 4999))
        ok(app.SelectCaptureUnit(name="Packets"))
        ranges = ok(app.GetCaptureRange(cuName="Counter", samplesPerCapture=512))
        self.assertIn(512, ranges.samplesPerCaptureList)
        self.assertEqual((ranges.samplesPerCapture, ranges.triggerPositionRange.max), (512, 511))
        for samples in (0, 500):
            self.assertFails(app.GetCaptureRange(cuName="Counter", samplesPerCapture=samples), -1, f"to {samples}.")
        self.assertFails(app.GetCaptureRange(cuName="Nobody"), -1, "Failed to select capture unit Nobody")
        self.assertEqual(app.SelectedCaptureUnit().name, "Counter")
        self.assertEqual(app.GetTransferMode().type, pb.TransferType.Burst)
        self.assertEqual(app.GetSamplesPerCapture().value, 512)

    def test_saves_where_it_is_told(self):
        self.bench.open_example()
        copy = self.bench.folder / "a copy.vpf"
        for name in (str(copy), str(copy), ""):
            ok(self.app.ProjectFile(save=True, fileName=name))
            self.assertIn(b"Packets", copy.read_bytes())
        self.assertFalse(self.app.ProjectFile(save=True, fileName="/missing/copy.vpf").success)

    def test_signals_belong_to_the_selected_equation(self):
        app = self.app
        self.bench.open_example()
        self.assertFails(app.SelectEquation(type=pb.SelectEquationInfo.Qualification), 0x80010901, "")
        ok(app.SelectCaptureUnit(name="Packets"))
        equations = [{"type": tab, "function": function} for tab in (0, 1) for function in (0, 1)]

        def holders():
            return [equation for equation in equations
                    if ok(app.SelectEquation(**equation)) and app.GetTriggerRadix(name="valid").success.success]

        ok(app.RemoveAllTriggers())
        for equation in equations:
            ok(app.SelectEquation(**equation))
            self.assertEqual(app.SelectedEquation(), pb.SelectEquationInfo(**equation))
            ok(app.AddTrigger(name="valid"))
            self.assertEqual(holders(), equations[:equations.index(equation) + 1])
        ok(app.RemoveTrigger(name="valid"))
        self.assertEqual(holders(), equations[:3])
        ok(app.RemoveAllTriggers())
        self.assertEqual(holders(), [])
        self.assertEqual(ok(app.GetTriggerOperation(name="")).operation, "")

    def test_edits_and_lists_probes(self):
        app = self.app
        self.bench.open_example()
        ok(app.SelectDataGroup(name="Loose Bits"))
        self.assertEqual(app.SelectedDataGroup().name, "Loose Bits")

        def probes():
            pieces = [ok(reply).probes for reply in app.GetProbes(captureUnit='"Counter"', dataGroup="Loose Bits")]
            self.assertEqual(pieces.index(""), len(pieces) - 1)
            self.assertEqual(len(pieces[0]), 16)
            return "".join(pieces).splitlines()

        original = probes()[1]
        ok(app.MakeRuvirBus(ruvirOffset=1, busWidth=4, busName="nibble"))
        self.assertRegex(probes()[2], "^nibble.*,4,1$")
        ok(app.SplitRuvirBus(ruvirOffset=1))
        self.assertEqual(probes()[2], "nibble[0],1,1")
        name = "a" + "\U0001F600" * 20  # one of these lies across each boundary
        ok(app.RenameRuvir(ruvirOffset=0, newName=name))
        self.assertEqual(probes()[1], name + ",1,0")
        ok(app.RestoreRuvir(ruvirOffset=0))
        self.assertEqual(probes()[1], original)
        ok(app.RenameProbes(fileName='"%s"' % self.bench.project.with_name("loose_bits.pcf")))
        self.assertIn("direction,1,4", probes())
        self.assertFails(*app.GetProbes(captureUnit="Counter", dataGroup="x"), -1, "Data group 'x' not found")
        ok(app.RenameRuvir(ruvirOffset=0, newName="my phase"))
        ok(app.AddTrigger(name="my phase"))
        ok(app.SetTriggerOperation(signalName="my phase", operation="==", value1="5"))
        self.assertEqual(app.GetTriggerOperation(name="my phase").value1, "5")
        self.assertFails(app.AddTrigger(name=""), -1, "not valid")

    def test_clients_keep_their_contexts(self):
        self.bench.open_example()

        def ask(name, expected):
            client = self.bench.client()
            for _ in range(200):
                self.assertEqual(getattr(client, name)(), expected)

        with ThreadPoolExecutor(4) as pool:
            list(pool.map(ask, ["SelectedCaptureUnit", "SelectedDataGroup", "IpValid", "HideGui"],
                          [pb.Name(name="Counter"), pb.Name(name="Data Group 1"), pb.IpValidReply(valid=True),
                           pb.Empty()]))

    def test_pushes_outlast_a_ping(self):
        self.bench.open_example()
        requests, pushes = self.subscribe(self.app)
        ping = pb.MsgStreamRequest(ping=42, stop=True)
        self.assertEqual(list(self.bench.client().MsgStream([pb.MsgStreamRequest(), ping, ping])),
                         [pb.MsgStreamReply(pong=42)])
        tell(self.bench.probe, "--link down")
        self.assertFalse(next(pushes).ipLinkState[0].linkUp)
        requests.put(pb.MsgStreamRequest(stop=True))
        self.assertEqual(list(pushes), [pb.MsgStreamReply(stopped=True)])

    def test_a_port_has_one_owner(self):
        second = self.bench.start(self.bench.command_line(), stderr=subprocess.PIPE)
        complaint = second.communicate(timeout=PATIENCE)[1]
        self.assertEqual(complaint.splitlines()[0],
                         f"Failed to start Python interface on port {self.bench.port}.")
        self.assertEqual(second.returncode, 1)
        self.assertEqual(self.app.Ping(pingId=7).pongId, 7)


class Appliance(Case):
    def setUp(self):
        super().setUp()
        self.session = self.bench.take_appliance_session()

    def fetch(self, name, folder="HOME/ann/1/", **how):
        return b"".join(zlib.decompress(ok(piece).data, zlib.MAX_WBITS + 32)
                        for piece in self.app.GetVantelFile(fileName=folder + name, **how))

    def test_from_login_to_logout(self):
        app = self.app
        content = self.bench.project.read_bytes().replace(b"Packets", "Päckchen €".encode())
        path = ok(app.upload("sent.vpf", content)).fileName
        self.assertEqual((self.session / "sent.vpf").read_bytes(), content)
        ok(app.ProjectFile(open=True, fileName=path))
        ok(app.SelectCaptureUnit(name="Päckchen €"))
        ok(app.IpConnection(connect=True))
        eventually(lambda: app.IpValid().valid)
        app.capture("Counter")
        ok(app.SetExportWavesFormat(type=pb.WavesExportFormat.Csv))
        self.assertEqual(count_at(ok(list(app.ExportWaves())[-1]).filename, 200), "5A")

        ok(app.SetDisableWaveEncoding(enable=True))
        app.capture("Counter")
        raw = [name.removeprefix("HOME/ann/1/") for name in ok(app.ExportRawWaves()).fileName]
        samples, description, times = [self.fetch(name, removeFile=True) for name in raw]
        self.assertEqual((len(samples), len(times)), (1024 * 4, 8))
        self.assertIn(COUNT.encode(), description)
        self.assertFails(app.ExportRawWaves(), -1, "cu0_dg0.rawd' not found.")

        (self.session / "inner").mkdir()
        noise = os.urandom(700_000)
        for name in ("inner/a b.csv", "inner/a", "inner/b.csv", "inner/c d"):
            (self.session / name).write_bytes(noise)
        inner, = [item for item in ok(app.GetDirInfo(path="HOME/ann/1")).dirInfoItem.dirInfoItem
                  if item.name.endswith("inner")]
        self.assertEqual(inner.type, pb.DirInfoItem.Directory)
        self.assertEqual([(item.type, item.size) for item in inner.dirInfoItem], [(pb.DirInfoItem.File, 700_000)] * 4)
        self.assertFails(app.GetDirInfo(path="HOME/ann/nothing"), NOT_FOUND, "Path HOME/ann/nothing not found.")

        self.assertEqual(self.fetch("inner/a"), noise)
        self.assertEqual(self.fetch("inner/c d", removeFile=True), noise)
        for name in ("a RemoveFile", 'a" "RemoveFile'):
            self.assertFails(*app.GetVantelFile(fileName="HOME/ann/1/inner/" + name), NOT_FOUND, "not found")
        self.assertFails(*app.GetVantelFile(), INVALID_ARGUMENTS, "Invalid number")
        self.assertFails(app.DeleteVantelFiles(fileNames=["HOME/ann/1/inner/a", ""]), INVALID_ARGUMENTS, "")
        ok(app.DeleteVantelFiles(fileNames=["HOME/ann/1/inner/a b.csv"]))
        self.assertEqual(sorted(os.listdir(self.session / "inner")), ["a", "b.csv"])

        ok(app.SessionConnection(disconnect=True))
        self.assertFails(app.SessionConnection(disconnect=True), -1, "No session is connected.")
        ok(app.VantelConnection(disconnect=True))
        self.assertFails(self.bench.log_in("wrong"), 0x8003002E, "wrong password")
        ok(self.bench.log_in(""))  # with the password that it knows
        ok(app.VantelConnection(disconnect=True))
        for address, user in [("127.0.0.9", ""), ("", "ann")]:
            login = app.VantelConnection(connect=True, ipAddress=address, userName=user, userPassword="secret")
            self.assertFails(login, INVALID_ARGUMENTS, "Invalid number")

    def test_raw_files_of_two_appliances(self):
        app = self.app
        ok(app.ProjectFile(open=True, fileName=str(self.bench.project)))
        ok(app.SelectCaptureUnit(name="Counter"))
        ok(app.SetDisableWaveEncoding(enable=True))

        def capture(value, session):
            ok(app.IpConnection(connect=True))
            eventually(lambda: app.IpValid().valid)
            ok(app.SetTriggerOperation(signalName=COUNT, operation="==", value1=value))
            app.capture("Counter")
            return ok(app.ExportRawWaves()).fileName[0], (session / "101/cu0_dg0.rawd").read_bytes()

        path = "HOME/ann/1/101/cu0_dg0.rawd"
        first, samples = capture("11", self.session)
        self.assertEqual(first, path)
        elsewhere = self.bench.take_appliance_session("elsewhere")
        second, other_samples = capture("22", elsewhere)
        self.assertNotEqual(samples, other_samples)
        self.assertEqual(self.fetch(first, folder="", removeFile=True), samples)
        self.assertEqual(self.fetch(second, folder=""), other_samples)
        # From now on the path alone can only mean that of the second.
        self.assertEqual(capture("33", elsewhere)[0], path)

        # Its next one there has the names, too.
        app.capture("Counter")
        self.assertEqual(self.fetch(path, folder=""), (elsewhere / "101/cu0_dg0.rawd").read_bytes())
        self.assertEqual(ok(app.ExportRawWaves()).fileName[0], path)

        # Another client's capture.
        (elsewhere / "101/cu0_dg0.rawd").write_bytes(samples[::-1])
        self.assertFails(*app.GetVantelFile(fileName=path, removeFile=True), 0x9005000F, "later capture")
        self.assertFails(app.ExportRawWaves(), 0x9005000F, "later capture")
        self.assertFails(app.DeleteVantelFiles(fileNames=[path]), 0x9005000F, "later capture")

    def test_goes_on_after_a_kill(self):
        def debug(**session):
            ok(self.bench.log_in("secret"))
            ok(self.bench.app.SessionConnection(uuid=1, **session))
            ok(self.bench.app.ProjectFile(open=True, fileName=str(self.bench.project)))
            ok(self.bench.app.IpConnection(connect=True))
            ok(self.bench.app.SelectCaptureUnit(name="Counter"))

        debug(connect=True)
        ok(self.app.SetTriggerOperation(signalName=COUNT, operation="==", value1="RR"))  # never
        ok(self.app.CaptureStart(cuName="Counter"))
        eventually(lambda: self.app.GetCaptureState().state == "Waiting for trigger...")
        self.bench.program.kill()
        self.bench.program.wait()
        self.bench.start_program()
        debug(reconnect=True)
        app = self.bench.app
        eventually(lambda: app.GetCaptureState().state == "Waiting for trigger...")
        ok(app.CaptureStop(name="Counter"))
        eventually(lambda: "aborted" in app.GetCaptureState().state)

    def test_a_client_that_dies_costs_no_file(self):
        ok(self.app.upload("kept.vpf", b"whole"))
        uploader = self.bench.client_process("""
def pieces():
    yield pb.ProjectFileSendRequest(startOfFile=True, fileName="kept.vpf")
    yield pb.ProjectFileSendRequest(data=b"half")
    app.Ping()
    print(flush=True)
    time.sleep(PATIENCE)
app.ProjectFileSend(pieces())""")
        uploader.kill()

        write_noise(self.session / "large", 100)
        self.unread_download().kill()
        self.assertEqual(self.fetch("kept.vpf"), b"whole")  # waits for its turn
        self.assertTrue((self.session / "large").exists())

        tell(self.bench.appliance, "--break DownloadFile")
        *_, last = self.app.GetVantelFile(fileName="HOME/ann/1/large", removeFile=True)
        self.assertFalse(last.success.success)
        ok(self.app.Close())
        self.assertEnds()
        self.assertEqual((self.session / "kept.vpf").read_bytes(), b"whole")
        self.assertTrue((self.session / "large").exists())

    def unread_download(self):
        return self.bench.client_process("""
download = app.GetVantelFile(fileName="HOME/ann/1/large", removeFile=True)
ok(next(download))
print(flush=True)
time.sleep(PATIENCE)""")

    def assertClosesDespiteClients(self, close):
        self.subscribe(self.bench.client())
        waiting = self.wait_for_close()
        turns = [self.app.stub.SelectCaptureUnit.future(pb.Name(name="Counter")) for _ in range(3)]
        self.assertTrue(self.app.WaitGuiClosed(timeout=1500).timeout)
        self.assertFalse(any(turn.done() for turn in turns))

        start = time.monotonic()
        close()
        # Far below the time after which a connection gives up by itself.
        self.assertEqual(self.bench.program.wait(15), 0)
        print(f"Closed in {time.monotonic() - start:.1f} s.", file=sys.stderr)
        self.assertFalse(waiting.result().timeout)
        for turn in turns:
            self.assertFails(turn.result(), -1, "The program is closing.")
        self.assertTrue((self.session / "large").exists())

    def test_closes_while_nobody_reads(self):
        write_noise(self.session / "large", 100)
        self.unread_download()
        self.assertClosesDespiteClients(lambda: ok(self.app.Close()))

    def test_ends_while_a_write_sticks_in_the_system(self):
        """As with a client whose computer has gone to sleep: it has offered more room than its socket has."""
        def frame(kind, flags, stream, content):
            return len(content).to_bytes(3) + bytes([kind, flags]) + stream.to_bytes(4) + content

        write_noise(self.session / "large", 100)
        headers = {":method": "POST", ":scheme": "http", ":path": "/pythonGrpc.PythonGrpc/GetVantelFile",
                   ":authority": "localhost", "content-type": "application/grpc", "te": "trailers"}
        literals = "".join(f"\0{chr(len(name))}{name}{chr(len(value))}{value}" for name, value in headers.items())
        request = pb.GetVantelFileRequest(fileName="HOME/ann/1/large", removeFile=True).SerializeToString()
        room = (1 << 30).to_bytes(4)
        data, header, settings, window = 0, 1, 4, 8  # the frames of HTTP/2
        reader = self.enterContext(socket.create_connection(("127.0.0.1", self.bench.port), PATIENCE))
        reader.sendall(b"PRI * HTTP/2.0\r\n\r\nSM\r\n\r\n" + frame(settings, 0, 0, b"\0\4" + room)
                       + frame(window, 0, 0, room) + frame(header, 4, 1, literals.encode())
                       + frame(data, 1, 1, len(request).to_bytes(5) + request))
        eventually(lambda: len(reader.recv(10_000, socket.MSG_PEEK)) == 10_000)
        self.assertClosesDespiteClients(self.bench.program.terminate)


if __name__ == "__main__":
    unittest.main()
