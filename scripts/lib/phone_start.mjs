// Starts the Android bundles again and again, in turns, and prints what each start took. `bench_start` runs it in an
// engine that only interprets, as the phone's does.
import { Session } from 'node:inspector/promises';
import { setTimeout as wait } from 'node:timers/promises';
import { openEmptyApp, openPhone } from '../../e2e/phone/open_phone.ts';

const { emptyFolder, rounds, ...service } = JSON.parse(process.argv[2]);
const newcomer = { language: 'en-US', place: { latitude: 30.332, longitude: -81.6557 } };
const apps = {
  empty: ['Empty', () => openEmptyApp(emptyFolder)],
  signIn: ['Create passenger account', () => openPhone(service, 'passenger', newcomer)],
};
const inspector = new Session();
inspector.connect();
await inspector.post('Profiler.enable');
await inspector.post('Profiler.setSamplingInterval', { interval: 500 });

const cpuMs = () => {
  const { user, system } = process.cpuUsage();
  return (user + system) / 1000;
};

/** The list of modules itself. Node looks up each `__d` in it slowly, which the phone doesn't. */
const isModuleList = ({ lineNumber, columnNumber }) => lineNumber === 0 && columnNumber === 0;

/** Which part of the time went to the bundle and its garbage. The rest plays Android, whose own code runs elsewhere. */
function shareOfBundle({ nodes, samples }) {
  const byId = new Map(nodes.map((node) => [node.id, node]));
  for (const node of nodes) for (const child of node.children ?? []) byId.get(child).parent = node;
  const isOfBundle = ({ callFrame, parent }) =>
    callFrame.url
      ? callFrame.url.includes('/_expo/static/js/') && !isModuleList(callFrame)
      : parent !== undefined && isOfBundle(parent);
  const busy = samples.map((id) => byId.get(id)).filter(({ callFrame }) => callFrame.functionName !== '(idle)');
  const own = busy.filter((node) => node.callFrame.functionName === '(garbage collector)' || isOfBundle(node));
  return own.length / busy.length;
}

/** Of the processor's time until the text is drawn: all of it, and the longest stretch after the bundle was read. */
async function measure([text, open]) {
  globalThis.gc();
  await wait(50);
  await inspector.post('Profiler.start');
  const begin = cpuMs();
  const phone = open();
  let [last, longest] = [cpuMs(), 0];
  const noteStretch = () => {
    const now = cpuMs();
    longest = Math.max(longest, now - last);
    last = now;
  };
  const ticks = setInterval(noteStretch, 1);
  const total = await new Promise((resolve) => {
    phone.onDraw(() => phone.texts().includes(text) && resolve(cpuMs() - begin));
  });
  await wait(2);
  const { profile } = await inspector.post('Profiler.stop');
  clearInterval(ticks);
  phone.close();
  return { ms: total * shareOfBundle(profile), longest };
}

const seen = { empty: [], signIn: [] };
// The first round compiles.
for (let round = 0; round <= rounds; round += 1) {
  for (const [name, app] of Object.entries(apps)) {
    const started = await measure(app);
    if (round > 0) seen[name].push(started);
  }
}
console.log(JSON.stringify(seen));
process.exit();
