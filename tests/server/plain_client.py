#!/usr/bin/env python3
"""Plays over the network with nothing but plain JSON, sharing no code with the game: plain_client.py SERVER_PROGRAM"""
import base64, gzip, json, os, signal, socket, struct, subprocess, sys, tempfile, time, urllib.error, urllib.request


class Line:
    def __init__(self, port):
        self.socket = socket.create_connection(("127.0.0.1", port), timeout=20)
        key = base64.b64encode(os.urandom(16)).decode()
        self.socket.sendall(f"GET /ws?gz=1 HTTP/1.1\r\nHost: localhost\r\nUpgrade: websocket\r\nConnection: Upgrade\r\n"
                            f"Sec-WebSocket-Key: {key}\r\nSec-WebSocket-Version: 13\r\n\r\n".encode())
        self.stream = self.socket.makefile("rb")
        assert b" 101 " in self.stream.readline()
        while self.stream.readline() != b"\r\n":
            pass

    def send(self, opcode, payload):
        mask = os.urandom(4)
        size = len(payload)
        head = bytes([0x80 | opcode]) + (bytes([0x80 | size]) if size < 126 else struct.pack("!BH", 0xFE, size))
        self.socket.sendall(head + mask + bytes(b ^ mask[i % 4] for i, b in enumerate(payload)))

    def frame(self):
        first, size = self.stream.read(2)
        if size >= 126:
            size = struct.unpack("!H" if size == 126 else "!Q", self.stream.read(2 if size == 126 else 8))[0]
        return first & 15, self.stream.read(size)

    def ask(self, answer, **request):
        self.send(1, json.dumps(request).encode())
        while True:
            opcode, payload = self.frame()
            news = json.loads(payload) if opcode == 1 else {"op": ""}
            if news["op"] in (answer, "error"):
                assert news["op"] == answer, news
                return news


def http(address, **options):
    try:
        with urllib.request.urlopen(urllib.request.Request(address, **options), timeout=20) as answer:
            return answer.status, answer.read()
    except urllib.error.HTTPError as error:
        return error.code, b""


def start(program, port, folder, *more):
    server = subprocess.Popen([program, "--port", str(port), "--folder", folder, "--settled", "--farms", "3", "--players", "2", "--web", folder, *more],
                              stdout=subprocess.DEVNULL)
    for _ in range(400):
        try:
            socket.create_connection(("127.0.0.1", port)).close()
            return server
        except ConnectionRefusedError:
            assert server.poll() is None, "the server ended"
            time.sleep(0.05)
    raise AssertionError("the server does not listen")


def stop(server):
    server.send_signal(signal.SIGTERM)
    assert server.wait(20) == 0


def play(program, folder):
    with socket.socket() as free:
        free.bind(("127.0.0.1", 0))
        port = free.getsockname()[1]
    server = start(program, port, folder)
    try:
        line = Line(port)
        me = line.ask("welcome", op="register", username="Ana", password="plain json", tos_accepted=True)
        slot = next(plot["slot_id"] for plot in me["properties"] if plot["owner_id"] == me["user_id"])
        line.ask("sow_ok", op="action_sow", slot_id=slot, cell_x=12, cell_y=24, seed_type="seed_wheat")
        line.send(8, struct.pack("!H", 1000))
        while (last := line.frame())[0] != 8:
            pass
        assert last[1][:2] == struct.pack("!H", 1000), last  # a goodbye for a goodbye

        site = f"http://127.0.0.1:{port}"
        assert http(site + "/api/crash", data=b'{"message": "oh"}')[0] == 200
        assert http(site + "/api/crash", data=b"oh")[0] == 400
        for page, status in ((site, 200), ("http://elsewhere.example", 403), ("null", 403)):
            assert http(site + "/api/crash", data=b"{}", headers={"Origin": page})[0] == status, page
        assert json.loads(http(site + "/api/leaderboard?sort=level&limit=40")[1])["entries"][0]["rank"] == 1
        page = b"<p>Tillbrook</p>" * 200
        with open(os.path.join(folder, "index.html"), "wb") as file:
            file.write(page)
        assert http(site + "/")[1] == page
        assert gzip.decompress(http(site + "/", headers={"Accept-Encoding": "gzip"})[1]) == page
        for outside in ("/../passwd", "/%2e%2e/passwd", "//etc/passwd", "/.secret", "/missing"):
            assert http(site + outside)[0] == 404, outside
        assert subprocess.run([program, "--port", str(port), "--folder", folder], capture_output=True).returncode == 1
        stop(server)

        server = start(program, port, folder)
        me = Line(port).ask("welcome", op="login", username="ana", password="plain json")
        tiles = next(plot["tiles"] for plot in me["properties"] if plot["slot_id"] == slot)
        assert [tile["crop_type"] for tile in tiles if tile["cell_x"] == 12 and tile["cell_y"] == 24] == ["seed_wheat"]
        stop(server)

        # A planned restart: the same process begins anew with the same options.
        server = start(program, port, folder, "--admin", "ana")
        line = Line(port)
        line.ask("welcome", op="login", username="ana", password="plain json")
        line.ask("session_kicked", op="admin_cmd", msg="restart 0")
        while line.frame()[0] != 8:
            pass
        for _ in range(400):
            try:
                me = Line(port).ask("welcome", op="login", username="ana", password="plain json")
                break
            except (ConnectionError, AssertionError, ValueError):
                time.sleep(0.05)
        assert me["is_admin"] and server.poll() is None
        stop(server)
    finally:
        server.kill()


with tempfile.TemporaryDirectory() as folder:
    play(os.path.abspath(sys.argv[1]), folder)
