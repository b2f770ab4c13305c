// Runs in the page before the app, for `npm run bench:ride`: counts what React and the map draw, which timers there are
// and which messages the sockets bring, and can make the page's time run faster.
(() => {
  const CAR_FRAME_MS = 33;
  const counts = { positions: 0, carFrames: 0, drawn: 0, drawnByCarFrames: 0, mapDrawings: 0 };
  let inCarFrame = false;

  window.drawProbe.onDrawn = ({ length }) => {
    counts.drawn += length;
    if (inCarFrame) counts.drawnByCarFrames += length;
  };

  // One drawing of the map is many calls within one frame.
  let drawnFrame = 0;
  const { drawElements } = WebGL2RenderingContext.prototype;
  WebGL2RenderingContext.prototype.drawElements = function (...call) {
    const frame = document.timeline.currentTime;
    if (frame !== drawnFrame) counts.mapDrawings += 1;
    drawnFrame = frame;
    drawElements.apply(this, call);
  };

  const { setTimeout: realTimeout, clearTimeout: realClear, WebSocket: RealSocket } = window;
  window.WebSocket = class extends RealSocket {
    constructor(...address) {
      super(...address);
      this.addEventListener('message', ({ data }) => {
        if (String(data).includes('"role":"driver"')) counts.positions += 1;
      });
    }
  };

  // A frame could make React draw in its own task, or ask for it: React's scheduler does that through a port.
  const { postMessage } = MessagePort.prototype;
  MessagePort.prototype.postMessage = function (...message) {
    if (inCarFrame) counts.drawnByCarFrames += 1;
    postMessage.apply(this, message);
  };
  async function noteCarFrame() {
    counts.carFrames += 1;
    inCarFrame = true;
    for (let turn = 0; turn < 10; turn++) await null;
    inCarFrame = false;
  }

  // The map's library keeps a listener with each tile in its cache. Those are counted apart from the app's.
  const tileListeners = new Set();
  const tileListenerOf = new WeakMap();
  const { addEventListener, removeEventListener } = EventTarget.prototype;
  AbortSignal.prototype.addEventListener = function (type, listener, options) {
    if (new Error().stack.split('\n')[2].includes('maplibre')) {
      const held = new WeakRef(listener);
      tileListeners.add(held);
      tileListenerOf.set(listener, held);
    }
    addEventListener.call(this, type, listener, options);
  };
  AbortSignal.prototype.removeEventListener = function (type, listener, options) {
    tileListeners.delete(tileListenerOf.get(listener));
    removeEventListener.call(this, type, listener, options);
  };
  function countTileListeners() {
    for (const held of tileListeners) if (!held.deref()) tileListeners.delete(held);
    return tileListeners.size;
  }

  let hurry = { pace: 1, since: 0 };
  const realNow = Date.now;
  const gained = () => (realNow() - hurry.since) * (hurry.pace - 1);
  const realMonotonic = performance.now.bind(performance);
  Date.now = () => realNow() + gained();
  performance.now = () => realMonotonic() + gained();

  const timers = new Map();
  let lastTimer = 0;
  const starter =
    (repeats) =>
    (run, ms = 0, ...values) => {
      const id = ++lastTimer;
      const arm = () => timers.set(id, { ms, handle: realTimeout(fire, ms / hurry.pace) });
      function fire() {
        if (repeats) arm();
        else timers.delete(id);
        if (ms === CAR_FRAME_MS) noteCarFrame();
        run(...values);
      }
      arm();
      return id;
    };
  window.setTimeout = starter(false);
  window.setInterval = starter(true);
  window.clearTimeout = window.clearInterval = (id) => {
    realClear(timers.get(id)?.handle);
    timers.delete(id);
  };

  window.rideProbe = {
    counts: () => ({
      ...counts,
      components: window.drawProbe.all().length,
      timers: timers.size,
      tileListeners: countTileListeners(),
    }),
    hurry(pace, since) {
      hurry = { pace, since };
    },
  };
})();
//# sourceURL=ride_probe.js
