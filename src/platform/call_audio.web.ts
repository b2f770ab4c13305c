import { simulatedPhone } from './browser_phone/phone.web';
import type { CallAudio } from './call_audio.types';

/** A browser has one output. The simulated phone only tells where a real one would sound. */
export const callAudio: CallAudio = {
  start({ speakerOn }) {
    simulatedPhone.callSound.output = speakerOn ? 'loudspeaker' : 'earpiece';
  },
  stop() {
    simulatedPhone.callSound.output = null;
  },
};
