/*
 * Binds operations that are written as plain functions, with the runtime as their first argument,
 * to one instance, so that callers need not pass it along. The state they share, such as the
 * present scope and the storage, comes from `RuntimeState`. Beyond the binding, the class itself
 * handles the observation of the commerce map, which ends whenever the visibility is set. Reads,
 * journalled writes, their settlement and the local records are handed on unchanged.
 */
import { mutate, offerVisibility, pending, unsettled, uploadFile } from './core/journal';
import { labelPDF, observeRendezvousPosition, query, read, reportExport } from './core/reads';
import { type CommerceChangeBinding, RevisionObserver } from './core/revision_observer';
import { RuntimeState } from './core/runtime_state';
import { lastKnownKey, queryLastKnown } from './records/last_known';
import {
  clearDraft,
  DRAFTS,
  loadBuyerBrowsing,
  loadDraft,
  logout,
  remember,
  restore,
  saveBuyerBrowsing,
  saveDraft,
} from './records/local_records';
import {
  abandonUnsettledOriginal,
  closeProvedAbsentLifecycle,
  closeProvedAbsentPilot,
  mayAbandonOriginal,
} from './settlement/closes';
import { reconcile } from './settlement/reconcile';
import { RETRIES, resumeProfileSave, retryOriginal } from './settlement/retries';

/** Carries every read and write of the marketplace, for one scope at a time. The operations lie in the folders beside it. */
export class KelvoRuntime extends RuntimeState {
  /**
   * An arrow, because `read` is a field that is set further down: it is looked up at the time of
   * the call, while `this.read` handed over directly would still be undefined here.
   */
  private readonly commerceObserver = new RevisionObserver(({ projection, country, city, business }) =>
    this.read('/commerce-map/changes', { projection, country_code: country, city_id: city, business_id: business }),
  );

  /**
   * Fields rather than methods, so each function keeps its runtime when it is passed around on its
   * own. They are set after the constructor of `RuntimeState` has run, which therefore can't call
   * them.
   */
  readonly read = this.over(read);
  readonly query = this.over(query);
  readonly queryLastKnown = this.over(queryLastKnown);
  readonly labelPDF = this.over(labelPDF);
  readonly reportExport = this.over(reportExport);
  readonly observeRendezvousPosition = this.over(observeRendezvousPosition);

  readonly mutate = this.over(mutate);
  readonly uploadFile = this.over(uploadFile);
  readonly offerVisibility = this.over(offerVisibility);
  readonly pending = this.over(pending);
  readonly unsettled = this.over(unsettled);

  readonly reconcile = this.over(reconcile);
  /**
   * These differ only in their entry of `RETRIES`, which turns the given ids into the description
   * of the write that is meant. The sending itself is the same `retryOriginal` for each of them.
   */
  readonly retryOriginalLifecycle = this.retry(RETRIES.lifecycle);
  readonly retryOriginalSale = this.retry(RETRIES.sale);
  readonly retryOriginalProfile = this.retry(RETRIES.profile);
  readonly retryOriginalPlace = this.retry(RETRIES.place);
  readonly retryOriginalPlacement = this.retry(RETRIES.placement);
  readonly retryOriginalManagement = this.retry(RETRIES.management);
  readonly retryOriginalStaff = this.retry(RETRIES.staff);
  readonly retryOriginalWarehouse = this.retry(RETRIES.warehouse);
  /**
   * `key` is that of the write in the journal. With `retry` left at false, a write that never
   * arrived is reported as such by an error; it is sent again only when the caller passes true.
   */
  readonly resumeBuyerProfileSave = (key: string, retry = false) => resumeProfileSave(this, 'BUYER', key, retry);
  readonly resumeBusinessProfileSave = (key: string, retry = false) => resumeProfileSave(this, 'BUSINESS', key, retry);
  readonly resumeWorkProfileSave = (key: string, retry = false) => resumeProfileSave(this, 'WORK', key, retry);
  readonly closeProvedAbsentLifecycle = this.over(closeProvedAbsentLifecycle);
  readonly closeProvedAbsentPilot = this.over(closeProvedAbsentPilot);
  readonly mayAbandonOriginal = this.over(mayAbandonOriginal);
  readonly abandonUnsettledOriginal = this.over(abandonUnsettledOriginal);

  readonly loadBuyerBrowsing = this.over(loadBuyerBrowsing);
  readonly saveBuyerBrowsing = this.over(saveBuyerBrowsing);
  /**
   * Save, load and clear of one draft must name the same entry of `DRAFTS`, or a cleared draft
   * would still be found by the next load.
   */
  readonly saveBuyerProfileDraft = (draft: unknown) => saveDraft(this, DRAFTS.buyer, draft);
  readonly loadBuyerProfileDraft = () => loadDraft(this, DRAFTS.buyer);
  readonly clearBuyerProfileDraft = () => clearDraft(this, DRAFTS.buyer);
  readonly saveBusinessProfileDraft = (draft: unknown) => saveDraft(this, DRAFTS.business, draft);
  readonly loadBusinessProfileDraft = () => loadDraft(this, DRAFTS.business);
  readonly clearBusinessProfileDraft = () => clearDraft(this, DRAFTS.business);
  readonly saveWorkProfileDraft = (draft: unknown) => saveDraft(this, DRAFTS.work, draft);
  readonly loadWorkProfileDraft = () => loadDraft(this, DRAFTS.work);
  readonly clearWorkProfileDraft = () => clearDraft(this, DRAFTS.work);
  readonly saveWorkApplicationDraft = (draft: unknown) => saveDraft(this, DRAFTS.application, draft);
  readonly loadWorkApplicationDraft = () => loadDraft(this, DRAFTS.application);
  readonly clearWorkApplicationDraft = () => clearDraft(this, DRAFTS.application);
  readonly remember = this.over(remember);
  readonly restore = this.over(restore);
  readonly logout = this.over(logout);

  /** No observation outlives its epoch. */
  override foreground(visible: boolean): void {
    // Runs for true as well as for false, so coming back to the foreground also ends an
    // observation: whoever wants to go on observing has to bind again.
    this.commerceObserver.stop();
    super.foreground(visible);
  }

  /** Calls back when the public commerce map has changed, until the returned function is called. */
  observeCommerce(binding: CommerceChangeBinding, onChange: () => void, onLost: () => void): () => void {
    // Taken once, at the start: the callback below then clears the record of the scope that was
    // observed, even if another has been entered since.
    const { scope } = this.guard();
    // BUYER_PUBLIC needs a BUYER scope, and any other projection a SELLER one. A COURIER scope is
    // therefore refused with either, as is a binding that was made for another actor.
    if (
      binding.actor !== scope.actor ||
      scope.context !== (binding.projection === 'BUYER_PUBLIC' ? 'BUYER' : 'SELLER')
    ) {
      throw new Error('COMMERCE_OBSERVER_CONTEXT_REQUIRED');
    }
    return this.commerceObserver.bind(binding, onChange, () => {
      // What was last known may be out of date once the observation is lost, so its record is
      // deleted. A failed deletion is swallowed: it must not surface as an unhandled rejection.
      this.cacheWrite(() => this.storage.deleteItem(lastKnownKey(this, binding.projection, scope))).catch(
        () => undefined,
      );
      // Doesn't wait for the deletion above, which may still be under way when the caller hears of
      // the loss.
      onLost();
    });
  }

  /**
   * The types of the remaining arguments and of the result are inferred from the operation, so a
   * changed signature there reaches the callers here without an edit. Results and errors pass
   * through as they are.
   */
  private over<Given extends unknown[], Result>(operation: (runtime: RuntimeState, ...given: Given) => Result) {
    return (...given: Given): Result => operation(this, ...given);
  }

  private retry<Ids extends string[]>(meant: (...ids: Ids) => Parameters<typeof retryOriginal>[1]) {
    return (...ids: Ids) => retryOriginal(this, meant(...ids));
  }
}
