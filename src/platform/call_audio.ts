import type { CallAudio } from './call_audio.types';

const system = () => (require('react-native-incall-manager') as typeof import('react-native-incall-manager')).default;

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
  },
};
