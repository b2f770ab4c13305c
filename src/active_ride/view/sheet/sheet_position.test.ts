import {
  createRideSheet,
  drag,
  endDrag,
  makeRoomForAction,
  noteSheetTouch,
  runRideSheet,
  type SheetCues,
  startDrag,
  toggleCollapsed,
} from './sheet_position';

const EXPANDED = 500;
const COLLAPSED = 164;

let end = () => {};
beforeEach(() => jest.useFakeTimers());
afterEach(() => {
  end();
  jest.useRealTimers();
});

function openSheet(phase: SheetCues['phase'] = 'in_progress', panelHeight = EXPANDED) {
  const reports: number[] = [];
  const calm = { hasStops: false, stopWaitRunning: false, stopDone: false, notice: null, dropoffArrivalKey: null };
  const around = { rideCheckShown: false, bottomInset: 0, foldsToHeader: false };
  const sheet = createRideSheet({ ...calm, ...around, phase, stopKey: `${phase}:` }, (px) => reports.push(px));
  end = runRideSheet(sheet);
  /** Returns how much of the screen the sheet says it covers afterwards. */
  const after = (step: () => unknown) => {
    step();
    sheet.react();
    return reports.at(-1);
  };
  after(() => sheet.set({ panelHeight, headerHeight: 60 }));
  return {
    sheet,
    after,
    cue: (cues: Partial<SheetCues>) => after(() => sheet.set(cues)),
    wait: (ms: number) => after(() => jest.advanceTimersByTime(ms)),
    tap: () => after(() => toggleCollapsed(sheet)),
  };
}

test('it reports what it covers, by phase and header, and nothing once it has gone', () => {
  const { sheet, after, cue, tap } = openSheet('searching');
  expect(tap()).toBe(128);
  expect(cue({ phase: 'driver_arriving' })).toBe(COLLAPSED);
  expect(after(() => sheet.set({ headerHeight: 150 }))).toBe(182);
  expect(sheet.work.offsetPx).toBe(EXPANDED - 150);
  expect(tap()).toBe(EXPANDED);
  expect(after(end)).toBe(0);
});

test("folded it shows car and plate above the phone's buttons, in any size, unless a card needs their room", () => {
  const { sheet, after, cue, tap } = openSheet();
  tap();
  expect(cue({ bottomInset: 48 })).toBe(COLLAPSED + 48);
  expect(after(() => sheet.set({ headerHeight: 100, driverCardHeight: 110 }))).toBe(100 + 32 + 110 + 48);
  expect(cue({ foldsToHeader: true })).toBe(COLLAPSED + 48);
});

test('it stays open in a window so low that it would cover more when folded', () => {
  const low = COLLAPSED - 4;
  const { tap, wait } = openSheet('driver_arriving', low);
  expect([tap(), wait(7000)]).toEqual([low, low]);
});

test('a ride check folds it once, and then only the passenger opens it until the check is gone', () => {
  const { cue, tap } = openSheet('driver_arriving');
  expect(cue({ rideCheckShown: true })).toBe(COLLAPSED);
  expect([tap(), tap()]).toEqual([EXPANDED, COLLAPSED]);
  const events: Partial<SheetCues>[] = [
    { phase: 'waiting', stopKey: 'waiting:' },
    { phase: 'in_progress', stopKey: 'free', hasStops: true, stopWaitRunning: true },
    { stopKey: 'done', stopWaitRunning: false, stopDone: true },
    { dropoffArrivalKey: 'a' },
  ];
  expect(events.map(cue)).toEqual(events.map(() => COLLAPSED));
  // The button that reports having left the car stands in the sheet.
  expect([cue({ rideCheckShown: false }), tap(), cue({ rideCheckShown: true })]).toEqual([
    EXPANDED,
    COLLAPSED,
    COLLAPSED,
  ]);
  expect(tap()).toBe(EXPANDED);
});

test.each<[string, Partial<SheetCues>]>([
  ['the paid wait at a stop', { hasStops: true, stopWaitRunning: true }],
  ['the arrival at the drop-off', { dropoffArrivalKey: 'a' }],
])('a ride check gives back the sheet that was open for %s', (_, event) => {
  const { cue } = openSheet();
  expect([cue(event), cue({ rideCheckShown: true }), cue({ rideCheckShown: false })]).toEqual([
    EXPANDED,
    COLLAPSED,
    EXPANDED,
  ]);
});

test('a sheet that is hardly higher than when it is folded opens during a ride check too', () => {
  const { sheet, after, cue, tap } = openSheet();
  after(() => sheet.set({ panelHeight: 120 }));
  cue({ rideCheckShown: true });
  tap();
  expect(sheet.get().collapsed).toBe(false);
});

test('before its first layout nothing collapses it', () => {
  const { sheet, tap, wait } = openSheet('in_progress', 0);
  tap();
  wait(7000);
  expect(sheet.get().collapsed).toBe(false);
});

test.each([
  [202, EXPANDED],
  [203, COLLAPSED],
  [-50, EXPANDED],
])('a drag of %d reports only at its end, %d', (travelPx, covered) => {
  const { sheet, after, wait } = openSheet();
  after(() => startDrag(sheet));
  expect(after(() => drag(sheet, 400))).toBe(EXPANDED);
  expect(wait(8000)).toBe(EXPANDED);
  expect(after(() => endDrag(sheet, travelPx))).toBe(covered);
});

test('it collapses by itself once for each state of the trip, and opens for the driver at the pickup', () => {
  const { cue, tap, wait } = openSheet('driver_arriving');
  expect([wait(6999), wait(1)]).toEqual([EXPANDED, COLLAPSED]);
  expect([tap(), wait(20_000), tap()]).toEqual([EXPANDED, EXPANDED, COLLAPSED]);
  expect([cue({ phase: 'waiting', stopKey: 'waiting:' }), wait(7000)]).toEqual([EXPANDED, COLLAPSED]);
});

test('under a finger it stays as it is, until the trip moves on', () => {
  const { sheet, after, cue, wait } = openSheet('driver_arriving');
  wait(6000);
  after(() => noteSheetTouch(sheet));
  expect(wait(20_000)).toBe(EXPANDED);
  expect([cue({ phase: 'in_progress', stopKey: 'in_progress:' }), wait(7000)]).toEqual([EXPANDED, COLLAPSED]);
});

test('a wait at a stop keeps it open until the stop is done', () => {
  const { sheet, after, cue, tap, wait } = openSheet();
  tap();
  expect(cue({ hasStops: true, stopWaitRunning: true, stopKey: 'free' })).toBe(EXPANDED);
  expect([wait(20_000), after(() => makeRoomForAction(sheet))]).toEqual([EXPANDED, EXPANDED]);
  expect([tap(), cue({ stopKey: 'paid' }), tap()]).toEqual([COLLAPSED, COLLAPSED, EXPANDED]);
  expect(cue({ stopWaitRunning: false, stopDone: true, stopKey: 'done' })).toBe(COLLAPSED);
});

test('a fare notice collapses it once and gives it back; an arrival at the drop-off opens it once', () => {
  const { cue, tap } = openSheet();
  expect([cue({ notice: 'one' }), tap(), cue({ notice: 'two' })]).toEqual([COLLAPSED, EXPANDED, EXPANDED]);
  expect([tap(), cue({ notice: null }), tap()]).toEqual([COLLAPSED, EXPANDED, COLLAPSED]);
  expect([cue({ dropoffArrivalKey: 'a' }), tap()]).toEqual([EXPANDED, COLLAPSED]);
  expect([cue({ dropoffArrivalKey: null }), cue({ dropoffArrivalKey: 'a' })]).toEqual([COLLAPSED, COLLAPSED]);
});
