import { files } from '../../platform/files';
import { readJson } from '../../toolkit/lenient_values';
import { removeText, replaceText } from '../../toolkit/replaced_text';
import { createTurns } from '../../toolkit/turns';

/** A save that is still under way must not bring back the file of a ride that has ended. */
const takeTurn = createTurns();

/** A ride's JSON file in a folder of the app. It is a convenience: whatever goes wrong with it reads as no file. */
export function rideFile(folder: string, rideId: string) {
  const directory = `${files.documentDirectory}${folder}/`;
  const path = `${directory}${rideId.trim().replace(/[^A-Za-z0-9_-]/g, '_')}.json`;
  const inTurn = async (work: () => Promise<unknown>) =>
    rideId.trim() ? takeTurn(path, work).catch(() => null) : null;
  return {
    read: (): Promise<unknown> => inTurn(async () => readJson(await files.readText(path))),
    async write(value: object): Promise<void> {
      await inTurn(async () => {
        await files.makeDirectory(directory).catch(() => undefined);
        await replaceText(path, JSON.stringify(value));
      });
    },
    async remove(): Promise<void> {
      await inTurn(() => removeText(path));
    },
  };
}
