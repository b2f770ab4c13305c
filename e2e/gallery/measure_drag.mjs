// Drags the home sheet open on a slowed processor and prints its frame times: node e2e/gallery/measure_drag.mjs <folder>
// SLOWDOWN=4  BUILD=0 (take the last build)
import { openGallery } from './open_gallery.mjs';

const [folder] = process.argv.slice(2);
if (!folder) throw new Error('Name a folder for the build.');

const ROUNDS = 5;
const TRAVEL = 420;
const STEPS = 60;
const SPRING_MS = 700;

const gallery = await openGallery(folder);
try {
  const page = await gallery.newPhone('360x740');
  await gallery.show(page, 'home_bottom_sheet/preview_collapsed');
  const handle = page.getByLabel('Bottom sheet handle');
  const handleTop = async () => (await handle.boundingBox()).y;
  const phone = await page.context().newCDPSession(page);
  const touch = (type, y) => phone.send('Input.dispatchTouchEvent', { type, touchPoints: y ? [{ x: 180, y }] : [] });
  await page.waitForTimeout(SPRING_MS);
  await phone.send('Emulation.setCPUThrottlingRate', { rate: Number(process.env.SLOWDOWN ?? 4) });

  for (let round = 0; round < ROUNDS; round += 1) {
    const from = await handleTop();
    await page.evaluate(recordFrames);
    await touch('touchStart', from + 22);
    for (let step = 1; step <= STEPS; step += 1) await touch('touchMove', from + 22 - (TRAVEL * step) / STEPS);
    const moved = from - (await handleTop());
    await touch('touchEnd');
    await page.waitForTimeout(SPRING_MS);
    const frames = (await page.evaluate(() => globalThis.stopFrames())).sort((a, b) => a - b);
    const perSecond = (1000 * frames.length) / frames.reduce((sum, ms) => sum + ms);
    console.log(
      `${perSecond.toFixed(1)} frames a second, longest ${frames.at(-1).toFixed(0)} ms;`,
      `finger ${TRAVEL}, sheet ${moved.toFixed(0)}; at rest from ${from.toFixed(0)} to ${(await handleTop()).toFixed(0)}`,
    );
    await handle.tap();
    await page.waitForTimeout(2 * SPRING_MS);
  }
} finally {
  await gallery.close();
}

function recordFrames() {
  const times = [];
  let request = requestAnimationFrame(function note(time) {
    times.push(time);
    request = requestAnimationFrame(note);
  });
  globalThis.stopFrames = () => {
    cancelAnimationFrame(request);
    return times.slice(1).map((time, index) => time - times[index]);
  };
}
