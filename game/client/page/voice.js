// Voices between pages: browsers that stand near each other in the town talk directly, and what is said here also goes to
// the game in frames of 20 ms, for players outside of a browser. The game calls tbVoiceRtc and is called back.
"use strict";

globalThis.tbVoiceRtc = (() => {
  const REACH = 28, LEAVE = 32, FULL = 8;  // metres
  const CUTTER = new URL("microphone.js", document.currentScript.src).href, REST_MS = 10000, ANSWER_MS = 6000, CONNECT_MS = 15000;
  let me = 0, tell = null, giveFrame = null, relays = null;
  let talking = false, volume = 1, here = {x: 0, y: 0, z: 0, right: {x: -1, z: 0}};
  let context = null, out = null, cutter = null;
  let mic = null, track = null, heard = null, rest = 0, refused = false;
  const near = new Map(), peers = new Map();  // by user: where they stand; who is connected
  let calls = 0;

  function sound() {
    if (!context) {
      context = new AudioContext();
      out = context.createGain();
      out.gain.value = volume;
      out.connect(context.destination);
    }
    if (context.state !== "running") context.resume().catch(() => {});
    return context;
  }

  // --- the own microphone ---

  function openMicrophone() {
    if (mic || refused) return;
    const devices = navigator.mediaDevices;  // there is none on pages that are not safe
    if (!devices) { refused = true; return; }
    mic = devices.getUserMedia({audio: {echoCancellation: true, noiseSuppression: true, autoGainControl: true}}).then((stream) => {
      track = stream.getAudioTracks()[0];
      track.enabled = talking;
      track.onended = closeMicrophone;
      for (const peer of peers.values()) peer.sender?.replaceTrack(track);
      heard = sound().createMediaStreamSource(stream);
      sendFrames();
      if (!talking) restMicrophone();
    }).catch(() => { refused = true; mic = null; });
  }

  function restMicrophone() {
    clearTimeout(rest);
    rest = setTimeout(() => { if (!talking) closeMicrophone(); }, REST_MS);
  }

  function closeMicrophone() {
    if (!track) return;
    track.onended = null;
    track.stop();
    heard.disconnect();
    for (const peer of peers.values()) peer.sender?.replaceTrack(null);
    mic = track = heard = null;
  }

  function sendFrames() {
    cutter ||= context.audioWorklet.addModule(CUTTER).then(() => {
      const node = new AudioWorkletNode(context, "microphone");
      node.port.onmessage = ({data}) => { if (talking) giveFrame?.(btoa(String.fromCharCode(...data))); };
      node.connect(context.destination);  // says nothing, but is only asked when it leads somewhere
      return node;
    });
    cutter.then((node) => heard?.connect(node)).catch((error) => { console.warn("voice:", error); cutter = null; });
  }

  // --- the others ---

  function distance(user) {
    const place = near.get(user);
    return place ? Math.hypot(place.x - here.x, place.y - here.y, place.z - here.z) : Infinity;
  }

  function connect(user, call) {
    const line = new RTCPeerConnection({iceServers: relays || []});
    const peer = {line, call, sender: null, early: [], gain: null, side: null, since: Date.now()};
    peers.set(user, peer);
    line.onicecandidate = (event) => { if (event.candidate) send(user, peer, "ice", event.candidate); };
    line.onconnectionstatechange = () => { if (["failed", "closed"].includes(line.connectionState)) drop(user, peer); };
    line.ontrack = (event) => {
      const stream = new MediaStream([event.track]);
      peer.tag = new Audio();  // without it some browsers never begin to listen
      peer.tag.srcObject = stream;
      peer.tag.muted = true;
      peer.tag.play().catch(() => {});
      peer.side = new StereoPannerNode(sound(), {channelCount: 1, channelCountMode: "explicit"});
      peer.gain = context.createGain();
      context.createMediaStreamSource(stream).connect(peer.side).connect(peer.gain).connect(out);
      place(user, peer);
    };
    return peer;
  }

  // Each says which call it belongs to: a late answer to one that was given up would spoil the next.
  function send(user, peer, kind, what) { tell(user, kind, JSON.stringify({...what.toJSON(), call: peer.call})); }

  function drop(user, peer) {
    if (peers.get(user) === peer) peers.delete(user);
    peer.line.close();
    peer.gain?.disconnect();
    if (peer.tag) peer.tag.srcObject = null;
  }

  // As loud and from the side as the game's own sounds.
  function place(user, peer) {
    if (!peer.gain) return;
    const at = near.get(user), far = distance(user);
    const rim = Math.min(1, Math.max(0, (far - 0.7 * REACH) / (0.3 * REACH)));
    peer.gain.gain.value = at ? Math.min(1, FULL / Math.max(far, 0.01)) * (1 - rim * rim * (3 - 2 * rim)) : 0;
    const side = at ? ((at.x - here.x) * here.right.x + (at.z - here.z) * here.right.z) / Math.max(far, 1) : 0;
    peer.side.pan.value = Math.max(-1, Math.min(1, side * 0.7));
  }

  // Of two the one with the smaller number calls. A connection shows one's address, so only those near get one.
  async function call(user) {
    const peer = connect(user, ++calls);
    peer.sender = peer.line.addTransceiver("audio", {direction: "sendrecv"}).sender;
    if (track) peer.sender.replaceTrack(track);
    await peer.line.setLocalDescription(await peer.line.createOffer());
    send(user, peer, "offer", peer.line.localDescription);
  }

  async function hear(user, kind, said) {
    if (kind === "offer") {
      if (distance(user) > LEAVE) return;
      if (peers.has(user)) drop(user, peers.get(user));
      const peer = connect(user, said.call);
      await peer.line.setRemoteDescription(said);
      const way = peer.line.getTransceivers()[0];
      way.direction = "sendrecv";
      peer.sender = way.sender;
      if (track) peer.sender.replaceTrack(track);
      await peer.line.setLocalDescription(await peer.line.createAnswer());
      send(user, peer, "answer", peer.line.localDescription);
      for (const way of peer.early.splice(0)) await peer.line.addIceCandidate(way);
      return;
    }
    const peer = peers.get(user);
    if (!peer || (said.call ?? peer.call) !== peer.call) return;
    if (kind === "answer") {
      await peer.line.setRemoteDescription(said);
      for (const way of peer.early.splice(0)) await peer.line.addIceCandidate(way);
    } else if (kind === "ice") {
      if (peer.line.remoteDescription) await peer.line.addIceCandidate(said);
      else peer.early.push(said);
    }
  }

  return {
    setup(user, signal, iceUrl) {
      me = user;
      tell = signal;
      for (const [other, peer] of [...peers]) drop(other, peer);
      fetch(iceUrl).then((answer) => answer.json()).then((news) => { relays = news.iceServers; }).catch(() => {});
    },
    setPcmCallback(give) { giveFrame = give; },
    arm() { sound(); },
    setVolume(to) {
      volume = to;
      if (out) out.gain.value = to;
    },
    setPtt(on) {
      if (talking && !on) restMicrophone();
      talking = on;
      if (on) openMicrophone();
      if (track) track.enabled = on;
    },
    setLocalPos(x, y, z, rightX = -1, rightZ = 0) { here = {x, y, z, right: {x: rightX, z: rightZ}}; },
    setRemotes(text) {
      near.clear();
      for (const other of JSON.parse(text)) if (other.feature !== "desktop") near.set(other.user_id, other);
      for (const [user, peer] of [...peers]) {
        // Who calls while the other's world is still loading gets no answer, and calls again.
        // Whose answer has come may take much longer to connect, on a busy computer.
        const patience = peer.line.signalingState === "have-local-offer" ? ANSWER_MS : CONNECT_MS;
        const unheard = ["new", "connecting"].includes(peer.line.connectionState) && Date.now() - peer.since > patience;
        if (unheard || distance(user) > LEAVE) drop(user, peer);
        else place(user, peer);
      }
      for (const user of near.keys())
        if (tell && me < user && !peers.has(user) && distance(user) <= REACH) call(user).catch((error) => console.warn("voice:", error));
    },
    handleSignal(user, kind, text) {
      let said;
      try { said = JSON.parse(text); } catch (error) { return; }
      hear(user, kind, said).catch((error) => console.warn("voice:", error));
    },
    refused: () => refused,
    askAgain() { refused = false; },
  };
})();
