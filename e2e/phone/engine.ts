// Runs the Android bundle without Android: React Native's own JavaScript and the app's phone halves as they ship, over
// stand-ins for what the phone's native code gives them.
import { randomUUID } from 'node:crypto';
import { createContext, runInContext, type Script } from 'node:vm';
import { createFabric, type NativeView } from './fabric';
import { createTimers, type Task } from './timers';

export type NativeModule = Record<string, unknown>;
export type NativeModules = (engine: Engine) => Record<string, NativeModule>;

export interface Engine {
  /** What the app has drawn last. */
  views: () => NativeView[];
  /** Hears of every drawing at once. */
  onDraw: (listener: () => void) => void;
  /** What a developer would see in red. */
  errors: string[];
  /** The modules of the bundle that have run. */
  evaluated: number[];
  /** An event of a native module, or of a view. */
  emit: (event: string, body: unknown) => void;
  dispatch: (view: NativeView, event: string, body: object) => void;
  /** The same value, made of the app's own objects. */
  give: <Value>(value: Value) => Value;
  bytes: (data: ArrayLike<number>) => Uint8Array<ArrayBuffer>;
  /** Returns the function that ends it. */
  every: (ms: number, task: () => void) => () => void;
  /** Presses the main button of the system's dialog, if one was shown. */
  openDialog: () => (() => void) | undefined;
  close: () => void;
}

const pixels = { width: 720, height: 1480, scale: 2, fontScale: 1, densityDpi: 320 };
const constants: Record<string, object> = {
  PlatformConstants: {
    isTesting: false,
    reactNativeVersion: { major: 0, minor: 86, patch: 0 },
    Version: 34,
    Release: '14',
    uiMode: 'normal',
  },
  DeviceInfo: { Dimensions: { windowPhysicalPixels: pixels, screenPhysicalPixels: pixels } },
  SourceCode: { scriptURL: 'file:///index.android.bundle' },
  I18nManager: { isRTL: false, doLeftAndRightSwapInRTL: true },
  AppState: { initialAppState: 'active' },
  StatusBarManager: { HEIGHT: 24 },
  DialogManagerAndroid: { buttonClicked: 'buttonClicked', buttonPositive: -1 },
  RNCSafeAreaContext: {
    initialWindowMetrics: {
      frame: { x: 0, y: 0, width: 360, height: 740 },
      insets: { top: 24, right: 0, bottom: 0, left: 0 },
    },
  },
};

const ownModules: Record<string, NativeModule> = {
  NativeMicrotasksCxx: { queueMicrotask },
  NativePerformanceCxx: { now: () => performance.now() },
  // Every view stands at the window's top.
  NativeDOMCxx: { measureInWindow: (_view: unknown, tell: (...box: number[]) => void) => tell(0, 0, 360, 100) },
  AppState: { getCurrentAppState: (tell: (state: object) => void) => tell({ app_state: 'active' }) },
};

/** Only a developer's build has them. */
const ABSENT =
  /^(EXDevLauncher|ExpoGo|ExpoUpdates|DevSettings|DevMenu|LogBox|RedBox|NativeUnimoduleProxy|ExpoDomWebViewModule)$/;

const EXPO_CORE = `
  class EventEmitter {
    listeners = new Map();
    addListener(name, listener) {
      if (!this.listeners.has(name)) this.listeners.set(name, new Set());
      this.listeners.get(name).add(listener);
      return { remove: () => this.removeListener(name, listener) };
    }
    removeListener(name, listener) { this.listeners.get(name)?.delete(listener); }
    removeAllListeners(name) { this.listeners.delete(name); }
    listenerCount(name) { return this.listeners.get(name)?.size ?? 0; }
    emit(name, ...given) { for (const listener of [...(this.listeners.get(name) ?? [])]) listener(...given); }
  }
  globalThis.expo = {
    EventEmitter,
    NativeModule: class NativeModule extends EventEmitter {},
    SharedObject: class SharedObject extends EventEmitter { release() {} },
    SharedRef: class SharedRef extends EventEmitter { release() {} },
    getViewConfig: () => ({ validAttributes: {}, directEventTypes: {} }),
  };`;

export function runBundle(code: Script, reactModules: NativeModules, expoModules: NativeModules): Engine {
  const globals: Record<string, unknown> = createContext({});
  const run = (text: string) => runInContext(text, globals);
  const fabric = createFabric();
  const timers = createTimers();
  const callable = new Map<string, () => Record<string, (...given: unknown[]) => void>>();
  let isOpen = true;
  let dialog: (() => void) | undefined;
  const OwnBytes: typeof Uint8Array = run('Uint8Array');
  const engine: Engine = {
    views: fabric.views,
    onDraw: fabric.onDraw,
    errors: [],
    evaluated: [],
    emit: (event, body) => isOpen && callable.get('RCTDeviceEventEmitter')?.().emit?.(event, engine.give(body)),
    dispatch: (view, event, body) => fabric.dispatch(view, event, engine.give(body)),
    give: (value) => (value === undefined ? value : run(`(${JSON.stringify(value)})`)),
    bytes: (data) => new OwnBytes(data),
    every: timers.every,
    openDialog: () => dialog,
    close() {
      isOpen = false;
      timers.close();
    },
  };

  Object.assign(globals, timers.globals, {
    queueMicrotask,
    TextEncoder,
    nativePerformanceNow: () => performance.now(),
    nativeLoggingHook: (text: string, level: number) => level > 2 && engine.errors.push(text),
    nativeFabricUIManager: fabric.manager,
    HermesInternal: { hasPromise: () => true, enablePromiseRejectionTracker() {}, getRuntimeProperties: () => ({}) },
    RN$Bridgeless: true,
    RN$LegacyInterop_UIManager_getConstants: () => ({}),
    RN$LegacyInterop_UIManager_getConstantsForViewManager: () => ({}),
    RN$registerCallableModule: callable.set.bind(callable),
  });
  run('globalThis.global = globalThis');
  run(EXPO_CORE);

  const known: Record<string, NativeModule> = { ...ownModules, ...reactModules(engine) };
  known.NativeDOMCxx = { ...known.NativeDOMCxx, ...fabric.dom };
  known.DialogManagerAndroid = {
    showAlert(_dialog: object, _failed: unknown, answer: (what: string, button: number) => void) {
      dialog = () => answer('buttonClicked', -1);
    },
  };
  const reactModule = installed((name) => {
    const getConstants = () => engine.give(constants[name] ?? {});
    return lenient({ getConstants, ...known[name] }, () => () => undefined);
  });
  globals.__turboModuleProxy = reactModule;
  globals.nativeModuleProxy = new Proxy({}, { get: (_, name) => reactModule(String(name)) });

  const knownToExpo = expoModules(engine);
  const { NativeModule, SharedObject } = run('expo');
  const later = run('(async () => null)');
  const expoModule = installed((name) =>
    lenient(Object.assign(new NativeModule(), knownToExpo[name]), (member) => {
      // Native classes are written large.
      if (/^[A-Z]/.test(member)) return SharedObject;
      return member.endsWith('Async') ? later : () => undefined;
    }),
  );
  const modules = new Proxy({}, { get: (_, name) => expoModule(String(name)) });
  Object.assign(run('expo'), { modules, uuidv4: randomUUID });

  countModules(globals, engine.evaluated);
  code.runInContext(globals);
  callable.get('AppRegistry')?.().runApplication?.('main', { rootTag: 1, initialProps: {}, fabric: true });
  return engine;
}

/** A module that takes every command; nobody plays the rest of it. */
function lenient(module: NativeModule, rest: (member: string) => unknown): NativeModule {
  return new Proxy(module, {
    get: (target, name) =>
      name in target || typeof name !== 'string' || name === 'then' ? target[name as string] : rest(name),
  });
}

function installed(make: (name: string) => NativeModule) {
  const made = new Map<string, NativeModule>();
  return (name: string) => {
    if (ABSENT.test(name)) return null;
    if (!made.has(name)) made.set(name, make(name));
    return made.get(name);
  };
}

function countModules(globals: object, evaluated: number[]): void {
  type Define = (factory: Task, id: number, ...rest: unknown[]) => void;
  let define: Define | undefined;
  const counting: Define = (factory, id, ...rest) => {
    const counted: Task = (...given) => {
      evaluated.push(id);
      return factory(...given);
    };
    define?.(counted, id, ...rest);
  };
  Object.defineProperty(globals, '__d', {
    get: () => define && counting,
    set(given: Define) {
      define = given;
    },
  });
}
