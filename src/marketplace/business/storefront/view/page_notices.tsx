/*
 * Shows what the storefront page has to report: loading, an error with its way out, and a write
 * whose outcome isn't settled. Everything is derived from the store, and the handlers call back
 * into the page or the listing editor.
 */
import { StyleSheet, View } from 'react-native';
import { pickupFreshnessRecovery } from '../../../protocol/seller_pickup/pickup_freshness';
import { Notice } from '../../../ui_kit/controls/notice';
import { Failure } from '../../../ui_kit/frame/error_card';
import { ScrollToRefusal } from '../../../ui_kit/frame/frame_scroll';
import { UnsettledWrite } from '../../../ui_kit/frame/unsettled_write';
import { recoveryText } from '../../../ui_kit/recovery/recovery_copy';
import { afterSettling, catalogPage, reconcileScan } from '../store/listing_editor';
import { isBusy, shownError } from '../store/storefront_state';
import { useStorefront, useStorefrontState } from './storefront_context';

export function PageNotices() {
  const { page, hasBusinessLook, language, t } = useStorefront();
  // A new listing is an open editor with no offer behind it; this later decides what a reread
  // fetches.
  const { busy, error, unresolved, refusals, dirty, isNew } = useStorefrontState((state) => ({
    busy: isBusy(state),
    dirty: state.dirty,
    isNew: state.editorOpen && !state.offer,
    error: shownError(state),
    unresolved: state.unresolved,
    refusals: state.refusals,
  }));
  // Its codes say "STALE", which anywhere else means that the page is out of date.
  const missing = pickupFreshnessRecovery(language, [error])?.help;
  // A revision conflict takes precedence over the pickup help, and either text replaces the
  // general failure card.
  const notice = error === 'kelvo_revision_conflict' ? recoveryText(language, 'changed') : missing;
  // The reread is left out while there are unsaved edits or an unresolved write. Otherwise a new
  // listing fetches the catalogue again, as it has no offer to read, and an existing one calls
  // page.readAgain.
  return (
    <View aria-live="polite" collapsable={false}>
      <ScrollToRefusal count={refusals} />
      <View style={[styles.loading, hasBusinessLook && styles.inMargin]}>
        {busy && <Notice text={t('kelvo.loading')} />}
      </View>
      {notice ? (
        <Notice text={notice} />
      ) : (
        error && (
          <Failure
            error={error}
            language={language}
            t={t}
            onRead={dirty || unresolved ? undefined : () => (isNew ? catalogPage(page) : page.readAgain())}
          />
        )
      )}
      {unresolved && (
        <UnsettledWrite
          api={page.api}
          t={t}
          language={language}
          disabled={busy}
          check={() => reconcileScan(page)}
          onSettled={(reply) => afterSettling(page, reply)}
        />
      )}
    </View>
  );
}

// The line is always there, so that buttons don't move under the finger.
const styles = StyleSheet.create({ loading: { minHeight: 30 }, inMargin: { marginTop: -10 } });
