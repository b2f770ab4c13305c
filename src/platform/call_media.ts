import type { CallMedia } from './call_media.types';
import { CAPTURE_CONSTRAINTS, drivePeer, type StandardPeer } from './call_peer';
import { duringSystemDialog } from './system_dialogs';

const system = () => require('react-native-webrtc') as typeof import('react-native-webrtc');

export const callMedia: CallMedia = {
  requestPermission: async (name) => (await duringSystemDialog(() => system().permissions.request({ name }))) === true,

  async capture(device) {
    const stream = await system().mediaDevices.getUserMedia(CAPTURE_CONSTRAINTS[device]);
    return {
      source: stream,
      hasVideo: device === 'camera',
      stop() {
        for (const track of stream.getTracks()) track.stop();
        // A stopped track is only disabled here; this gives the device back.
        stream.release();
      },
    };
  },

  connect(iceServers, handlers) {
    const { RTCPeerConnection } = system();
    // The library's types leave out what its events carry.
    return drivePeer(new RTCPeerConnection({ iceServers }) as unknown as StandardPeer, handlers);
  },
};
