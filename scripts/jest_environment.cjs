const { once } = require('node:events');
const { createServer } = require('node:net');
const { format } = require('node:util');
const { setFlagsFromString } = require('node:v8');
const { runInNewContext } = require('node:vm');
const slowness = require('./lib/slowness.cjs');
const PhoneEnvironment = require(require('jest-expo/android/jest-preset').testEnvironment);

// Jest gives a worker half a second to end, and calls a leak what takes longer. Node needs more than that to clean up
// after itself on a busy machine, hence the kill: it comes only once nothing is left to run, so a timer or a socket that
// a test leaves behind is still reported. The machine too needs its time to take back a gigabyte, hence the limit.
if (process.send) process.once('beforeExit', () => process.kill(process.pid, 'SIGKILL'));
const LARGE_HEAP_BYTES = 200e6;
setFlagsFromString('--expose-gc');
const collectGarbage = runInNewContext('gc');
setFlagsFromString('--no-expose-gc');

module.exports = class AppEnvironment extends PhoneEnvironment {
  heldLines = [];

  constructor(config, context) {
    super(config, context);
    this.isPhone = config.projectConfig.displayName.name === 'phone';
  }

  async setup() {
    await super.setup();
    await this.holdBackEndPort();
    this.holdConsole();
  }

  /**
   * Holds a free port for as long as a test file runs: the address of its back end. A server of the test takes the
   * connections over (src/test_kit/back_end.ts); without one they are cut, as by a machine that is down.
   */
  async holdBackEndPort() {
    const backEnd = { origin: '', server: null };
    this.port = createServer((socket) => {
      if (backEnd.server?.listening) backEnd.server.emit('connection', socket);
      else socket.resetAndDestroy();
    });
    await once(this.port.listen(0, '127.0.0.1'), 'listening');
    backEnd.origin = `http://127.0.0.1:${this.port.address().port}`;
    this.global.backEnd = backEnd;
    this.global.phoneConfiguration = {
      applicationId: 'app.vesk.passenger',
      versionName: '1.0.0',
      versionCode: 1,
      pageOrigin: backEnd.origin,
      extra: { coreApiBaseUrl: `${backEnd.origin}/api`, ...(this.isPhone && { pushProjectId: 'local' }) },
    };
  }

  /** The app's log lines and warnings show only beside a test that fails, or with LOGS=1. Errors always show. */
  holdConsole() {
    if (process.env.LOGS) return;
    const { console } = this.global;
    this.print = console.log.bind(console);
    for (const level of ['log', 'info', 'warn']) console[level] = (...values) => void this.heldLines.push(values);
  }

  handleTestEvent({ name, test }, state) {
    if (name === 'run_start') this.testTimeout = state.testTimeout;
    if (name === 'hook_start' || name === 'test_fn_start') state.testTimeout = this.testTimeout * slowness();
    if (name === 'test_fn_start' && test.timeout) test.timeout *= slowness();
    if (name !== 'test_done') return;
    const lines = this.heldLines.splice(0);
    if (test.errors.length === 0 || lines.length === 0) return;
    // Jest adds from where something is printed, which is here.
    const { stackTraceLimit } = Error;
    Error.stackTraceLimit = 0;
    this.print(lines.map((values) => format(...values)).join('\n'));
    Error.stackTraceLimit = stackTraceLimit;
  }

  async teardown() {
    this.port?.close();
    await super.teardown();
    if (process.memoryUsage().heapUsed > LARGE_HEAP_BYTES) collectGarbage();
  }
};
