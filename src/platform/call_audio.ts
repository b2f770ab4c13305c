import type { CallAudio } from './call_audio.types';

const system = () => (require('react-native-incall-manager') as typeof import('react-native-incall-manager')).default;

/** The library ends a call in several steps on the phone's own thread. */
const ENDING_MS = 1000;

let isStarted = false;

function setSpeaker(isOn: boolean): void {
  system().setForceSpeakerphoneOn(isOn);
  system().setSpeakerphoneOn(isOn);
}

export const callAudio: CallAudio = {
  start({ speakerOn }) {
    isStarted = true;
    system().start({ media: 'audio' });
    setSpeaker(speakerOn);
  },
  stop() {
    if (!isStarted) return;
    isStarted = false;
    setSpeaker(false);
    system().stop();
    // Its last step keeps the screen on for good where a phone has no proximity sensor.
    setTimeout(() => isStarted || system().setKeepScreenOn(false), ENDING_MS);
  },
};
