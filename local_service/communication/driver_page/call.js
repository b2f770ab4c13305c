/**
 * Runs the driver's side of a call in the browser: JSON signals on the ride's socket set up a
 * WebRTC connection with the passenger. The `call` object holds the current call, whose state goes
 * from calling or ringing through connecting to up, and `draw` derives the page from it. Button
 * presses and incoming signals share one promise chain, so a step finishes its awaits before the
 * next begins. Switching the camera sends a new offer within the same call.
 */
const part = (id) => document.getElementById(id);

const STATUS = { calling: 'Calling…', ringing: 'The passenger is calling', connecting: 'Connecting…', up: 'In call' };

/** Plays the driver's app on a ride's call socket. Returns the function that ends it. */
export function takeCalls(socket) {
  let call = null;
  /** Signals and presses are handled one after another, so that no candidate overtakes its description. */
  let steps = Promise.resolve();
  const inTurn = (step) => (event) => {
    // A throw, such as a refused microphone, hangs up here. Without the catch the chain would stay
    // rejected and skip the steps after it.
    steps = steps.then(() => step(event)).catch((error) => hangUp(`The call failed: ${error.message}`));
  };
  const send = (type, payload = {}, id = call.id) => socket.send(JSON.stringify({ type, call_id: id, payload }));

  function draw(idleText = 'No call') {
    part('status').textContent = STATUS[call?.state] ?? idleText;
    part('call').hidden = call !== null;
    part('call').disabled = socket.readyState !== WebSocket.OPEN;
    part('answer').hidden = call?.state !== 'ringing';
    part('camera').hidden = call?.state !== 'up';
    part('camera').textContent = call?.camera ? 'Camera off' : 'Camera on';
    part('end').hidden = call === null;
    part('end').textContent = call?.state === 'ringing' ? 'Decline' : 'Hang up';
    part('passenger').hidden = !call?.peer;
  }

  function enter(state) {
    call.state = state;
    draw();
  }

  // Closing the connection does not stop the local tracks, so they are stopped first to release
  // microphone and camera. `call` is cleared before `draw` reads it.
  function end(text) {
    for (const { track } of call?.peer?.getSenders() ?? []) track?.stop();
    call?.peer?.close();
    call = null;
    part('passenger').srcObject = null;
    draw(text);
  }

  function hangUp(text) {
    // Ringing is declined, an established call is hung up, and calling or connecting falls through
    // to a cancel.
    if (call) send({ ringing: 'call.decline', up: 'call.hangup' }[call.state] ?? 'call.cancel');
    end(text);
  }

  async function capture(kind) {
    const stream = await navigator.mediaDevices.getUserMedia({ [kind]: true });
    return call.peer.addTrack(stream.getTracks()[0], stream);
  }

  async function connect() {
    const peer = new RTCPeerConnection();
    const heardAndSeen = new MediaStream();
    call.peer = peer;
    // A null candidate marks the end of gathering and is not sent. The comparison drops candidates
    // of a connection whose call has ended.
    peer.onicecandidate = ({ candidate }) => candidate && call?.peer === peer && send('webrtc.ice', { candidate });
    peer.ontrack = ({ track, streams }) => {
      heardAndSeen.addTrack(track);
      streams[0].onremovetrack = () => heardAndSeen.removeTrack(track);
      part('passenger').srcObject = heardAndSeen;
    };
    peer.onconnectionstatechange = () => {
      if (peer.connectionState === 'connected') enter('up');
      if (peer.connectionState === 'failed') hangUp('The connection failed');
    };
    enter('connecting');
    await capture('audio');
  }

  async function describe() {
    // Without an argument the browser makes an offer, or an answer if a remote offer is pending,
    // so the signal takes its name from the resulting type.
    await call.peer.setLocalDescription();
    const { type, sdp } = call.peer.localDescription;
    send(`webrtc.${type}`, { type, sdp });
  }

  async function hear({ type, call_id: id, payload }) {
    if (type === 'call.invite' && !call) {
      call = { id, isCaller: false };
      return enter('ringing');
    }
    // A second invitation is declined as busy under its own id; other signals of a call that is
    // not the current one are dropped.
    if (id !== call?.id) return type === 'call.invite' && send('call.decline', { reason: 'busy' }, id);
    if (type === 'call.decline') return end('The passenger did not take the call');
    if (type === 'call.cancel' || type === 'call.hangup') return end('The passenger hung up');
    if (type === 'call.accept' && call.state === 'calling') return connect().then(describe);
    if (!call.peer) return;
    if (type === 'webrtc.ice') return call.peer.addIceCandidate(payload.candidate).catch(() => {});
    if (type === 'webrtc.answer') return call.peer.setRemoteDescription(payload);
    // When both offer at once, the caller's offer stands.
    if (type === 'webrtc.offer' && !(call.isCaller && call.peer.signalingState !== 'stable')) {
      await call.peer.setRemoteDescription(payload);
      await describe();
    }
  }

  part('call').onclick = inTurn(() => {
    call = { id: crypto.randomUUID(), isCaller: true };
    enter('calling');
    send('call.invite');
  });
  part('answer').onclick = inTurn(async () => {
    // The passenger may have cancelled while this press waited its turn.
    if (call?.state !== 'ringing') return;
    await connect();
    send('call.accept');
  });
  part('camera').onclick = inTurn(async () => {
    const { camera, peer } = call;
    // Stopped before `removeTrack`, which empties the sender's `track`.
    camera?.track.stop();
    if (camera) peer.removeTrack(camera);
    call.camera = camera ? null : await capture('video');
    draw();
    await describe();
  });
  part('end').onclick = inTurn(() => hangUp());

  socket.onopen = () => draw();
  socket.onmessage = inTurn(({ data }) => hear(JSON.parse(data)));
  socket.onclose = () => end('The service has gone. Load this page again.');
  return () => {
    // Hangs up while the socket can still carry the signal, then removes `onclose` so that leaving
    // a ride does not report a lost service.
    hangUp();
    socket.onclose = null;
    socket.close();
  };
}
