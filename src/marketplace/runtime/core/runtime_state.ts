import type { AxiosInstance, AxiosRequestConfig, AxiosResponse } from 'axios';
import { createStore } from 'zustand/vanilla';
import { hearServerTime, isKeptReply } from '../../../core_api/server_clock';
import { instantOf } from '../../../localisation/dates';
import { clock } from '../../../platform/clock';
import type { SecureStore } from '../../../platform/secure_store.types';
import { fieldsOf } from '../../../toolkit/lenient_values';
import { createSharedFlights } from '../../../toolkit/shared_flights';
import { createQueue } from '../../../toolkit/turns';
import type { ReadDiagnosticSink } from './read_trace';
import { KELVO_CONTEXTS, type KelvoGuardSnapshot, type KelvoScope, NO_OPEN_WRITE, type OpenWrite } from './scope';
import { keepReply } from './wrong_shape';

/** The edition's prefix, the realm, the actor and the record's name. */
export type KelvoStorageKey = `${string}_${string}_${string}`;

/** What the runtime knows between its operations. Those are functions over it; `KelvoRuntime` gathers them. */
export class RuntimeState {
  /** Rises with every `enter`, `leave` and `foreground`; no result of an earlier one is handed out. */
  epoch = 0;
  scope: KelvoScope | null = null;
  visible = false;
  /** Equal reads and queries of one epoch are one request. */
  reads = createSharedFlights<unknown>();
  /** Until when the server wants no read of a family of work reads. */
  readonly readCooldown = new Map<string, number>();
  admission: { signature: string; promise: Promise<unknown> } | null = null;
  /** The sends under way, by their key. */
  readonly writes = new Map<string, Promise<unknown>>();
  readonly openWrite = createStore(() => NO_OPEN_WRITE);
  /** Record writes run in the order of their calls; one that fails stops no other. */
  readonly cacheWrite = createQueue();
  private readScope = '';

  constructor(
    private readonly core: Pick<AxiosInstance, 'request'>,
    readonly storage: SecureStore,
    private readonly prefix: string,
    readonly authGeneration: () => number,
    readonly uuid: () => string,
    readonly diagnostic?: ReadDiagnosticSink,
  ) {}

  enter(scope: KelvoScope): void {
    const { actor, authGeneration, context, country, market, business } = scope;
    const identity = JSON.stringify([actor, authGeneration, context, country, market, business]);
    if (identity !== this.readScope) this.readCooldown.clear();
    if (actor !== this.scope?.actor) this.openWrite.setState({ lost: null, verdict: null });
    this.readScope = identity;
    this.scope = { ...scope };
    this.foreground(true);
  }

  leave(): void {
    this.foreground(false);
  }

  foreground(visible: boolean): void {
    this.visible = visible;
    this.epoch += 1;
    this.reads = createSharedFlights();
  }

  current(): KelvoScope | null {
    return this.scope && { ...this.scope };
  }

  guard(): KelvoGuardSnapshot {
    const { scope } = this;
    if (!this.visible || !scope || !KELVO_CONTEXTS.includes(scope.context)) throw new Error('KELVO_CONTEXT_INACTIVE');
    if (scope.authGeneration !== this.authGeneration()) throw new Error('KELVO_AUTH_CHANGED');
    return { epoch: this.epoch, scope: { ...scope } };
  }

  isCurrent(epoch: number): boolean {
    return epoch === this.epoch && this.scope?.authGeneration === this.authGeneration();
  }

  currentEpoch(epoch: number): void {
    if (!this.isCurrent(epoch)) throw new Error('KELVO_RESPONSE_STALE');
  }

  /** Waits for a step, and hands its result out only while the snapshot still holds. */
  async proved<T>({ epoch }: KelvoGuardSnapshot, step: Promise<T>): Promise<T> {
    const result = await step;
    this.currentEpoch(epoch);
    return result;
  }

  /** Called with every change of this person's journal. A verdict is about one write. */
  noteLost({ actor }: Pick<KelvoScope, 'actor'>, lost: OpenWrite['lost']): void {
    const before = this.openWrite.getState().lost;
    const isSame = before === lost || (before && lost && before.key === lost.key);
    if (actor === this.scope?.actor && !isSame) this.openWrite.setState({ lost, verdict: null });
  }

  /** Where a record key would name the realm that its actor belongs to. There is only one, without a name. */
  storageRealm(): string {
    return '';
  }

  /** Records belong to a person, whatever the context. */
  key(name: string, { actor }: Pick<KelvoScope, 'actor'>): KelvoStorageKey {
    return `${this.prefix}${this.storageRealm()}_${actor}_${name}`;
  }

  /** `isRepeat`: the server may answer with what it said the first time, which tells nothing of its clock. */
  async request(path: string, config: AxiosRequestConfig, isRepeat = false): Promise<AxiosResponse<unknown>> {
    const sentAtMs = clock.monotonic();
    const response = await this.core.request({ ...config, url: `/kelvo${path}` });
    keepReply(config.method ?? 'GET', path, response.data);
    const { server_time, server_now } = fieldsOf(response.data);
    if (!isRepeat && !isKeptReply(response)) hearServerTime(instantOf(server_time ?? server_now), sentAtMs);
    return response;
  }
}
