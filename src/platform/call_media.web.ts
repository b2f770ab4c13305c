import type { CallMedia } from './call_media.types';
import { CAPTURE_CONSTRAINTS, drivePeer, type StandardPeer } from './call_peer';
import { askPermission } from './system_dialogs_shown.web';

/** The devices and the connection are the browser's real ones; it asks the person once more when one is opened. */
export const callMedia: CallMedia = {
  requestPermission: async (device) => (await askPermission(device)).status === 'granted',

  async capture(device) {
    const stream = await navigator.mediaDevices.getUserMedia(CAPTURE_CONSTRAINTS[device]);
    return {
      source: stream,
      hasVideo: device === 'camera',
      stop() {
        for (const track of stream.getTracks()) track.stop();
      },
    };
  },

  connect(iceServers, handlers) {
    const native = new RTCPeerConnection({ iceServers });
    const peer = drivePeer(native as unknown as StandardPeer, handlers);
    // The phone plays what arrives; a page needs an element for it.
    const loudspeaker = new Audio();
    loudspeaker.autoplay = true;
    native.addEventListener('track', ({ track }) => {
      if (track.kind === 'audio') loudspeaker.srcObject = new MediaStream([track]);
    });
    const { close } = peer;
    return Object.assign(peer, {
      close() {
        loudspeaker.srcObject = null;
        close();
      },
    });
  },
};
