import { simulatedApp } from './app.web';
import { simulatedCamera } from './camera.web';
import { simulatedDialogs } from './dialogs.web';
import { eraseDisk } from './disk.web';
import { simulatedMemory } from './memory.web';
import { simulatedNetwork } from './network.web';
import { simulatedNotes } from './notes.web';
import { simulatedPermissions } from './permissions.web';
import { simulatedPush } from './push.web';
import { simulatedReceiver } from './receiver.web';
import { simulatedSpeech } from './speech.web';
import { handedOver, simulatedClipboard, simulatedKeyboard, simulatedRegion } from './surroundings.web';

/** The phone that the browser's halves of this folder run on. People and browser tests reach it as `window.phone`. */
export const simulatedPhone = {
  position: simulatedReceiver,
  permissions: simulatedPermissions,
  network: simulatedNetwork,
  app: simulatedApp,
  dialogs: simulatedDialogs,
  notes: simulatedNotes,
  push: simulatedPush,
  camera: simulatedCamera,
  speech: simulatedSpeech,
  clipboard: simulatedClipboard,
  keyboard: simulatedKeyboard,
  region: simulatedRegion,
  handedOver,
  /** Where a call's sound goes; null outside a call. */
  callSound: { output: null as 'loudspeaker' | 'earpiece' | null },

  background: () => simulatedApp.background(),
  foreground: () => simulatedApp.foreground(),
  back: () => simulatedApp.back(),

  /** A new phone: nothing stored, nothing permitted, parked in Three Rivers with a connection. */
  async reset(): Promise<void> {
    simulatedMemory.clear();
    simulatedReceiver.reset();
    simulatedNetwork.on();
    simulatedDialogs.clear();
    simulatedNotes.clear();
    simulatedPush.reset();
    simulatedCamera.reset();
    simulatedSpeech.reset();
    simulatedApp.reset();
    simulatedKeyboard.hide();
    await simulatedClipboard.write('');
    handedOver.links.length = 0;
    handedOver.shared.length = 0;
    await eraseDisk();
  },
};

(globalThis as { phone?: typeof simulatedPhone }).phone = simulatedPhone;
