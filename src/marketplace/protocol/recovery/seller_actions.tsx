/*
 * Draws what a seller can do: declare that work on a cancelled order has stopped, correct goods on
 * hold, or report a problem with ready goods. useSellerEntries holds the location, cause, toggles
 * and pending camera for both components. Corrections and reports don't send on the press: the
 * button stores a sender through openCamera, and the camera in SellerReport later calls it with
 * the photo, reason and location. SellerReport must therefore be drawn wherever SellerCaseActions
 * is.
 */
import { useState } from 'react';
import { fieldsOf, listOf } from '../../../toolkit/lenient_values';
import { CameraCapture } from '../../ui_kit/camera/camera_capture';
import type { CameraPhotoPayload } from '../../ui_kit/camera/photo_payload';
import { Button } from '../../ui_kit/controls/button';
import { Field } from '../../ui_kit/controls/field';
import { Notice } from '../../ui_kit/controls/notice';
import { Toggle } from '../../ui_kit/controls/toggle';
import { publicProductName } from '../../ui_kit/format/product_name';
import { useLeavingForeground } from '../../ui_kit/frame/leaving_foreground';
import { RecoveryButton } from './buyer_actions';
import { asksToStop, type GoodsRecoveryCase, isOnHold } from './goods_recovery_cases';
import type { RecoveryControls } from './recovery_controls';

/**
 * Each value is both the text key of its button and the `cause` that is sent, so a new one needs a
 * text under the same name.
 */
const CAUSES = ['SPOILAGE', 'LOSS', 'NEW_BATCH', 'SOURCE_CLOSED', 'MATERIAL_PRODUCT_CHANGE', 'UNSAFE_GOODS'] as const;

/** A photo is for the revisions that its camera was opened on. */
type CameraRequest = { identity: string; send(photoBody: object): Promise<unknown> };

export function useSellerEntries(panel: RecoveryControls) {
  const [entries, setEntries] = useState({
    location: '',
    cause: 'SPOILAGE',
    isSafe: false,
    hasStopped: false,
    camera: null as CameraRequest | null,
  });
  // Merges into the latest state, so two changes before the next render don't undo each other.
  const set = (changes: Partial<typeof entries>) => setEntries((before) => ({ ...before, ...changes }));
  // Only the camera is dropped; the location, cause and toggles stay.
  useLeavingForeground(() => set({ camera: null }));
  const { list, portion } = panel;
  // Without a portion the comparison is with undefined, which no subject_id equals, so there is no
  // target.
  const target =
    panel.audience === 'SELLER' ? list?.ready_targets.find(({ subject_id }) => subject_id === portion?.id) : undefined;
  // Spaces alone don't count as a reason or a location: '  ' trims to '' and mayPhotograph stays
  // false.
  return {
    ...entries,
    set,
    target,
    takesReason: Boolean(target || list?.cases.some((one) => isOnHold(one) || asksToStop(one, portion?.id))),
    mayPhotograph: !panel.isBlocked && panel.reason.trim() !== '' && entries.location.trim() !== '',
    // Keeps the identity of this moment. If the portion then goes from revision 4 to 5, the
    // panel's identity changes, the two no longer match and SellerReport hides the camera.
    openCamera: (send: CameraRequest['send']) => set({ camera: { identity: panel.identity, send } }),
  };
}

type Props = { panel: RecoveryControls; seller: ReturnType<typeof useSellerEntries> };

export function SellerCaseActions({ panel, seller, one }: Props & { one: GoodsRecoveryCase }) {
  const { api, order, portion, text } = panel;
  const { binding, case_id, revision: expected_revision } = one;
  if (!portion) return null;
  if (asksToStop(one, portion.id)) {
    // Stopping needs no typed reason: the statement beside the toggle is sent in its place.
    const body = { expected_revision, reason: panel.reason.trim() || text('ceaseTruth') };
    return (
      <>
        <Toggle
          title={text('ceaseTruth')}
          value={seller.hasStopped}
          onChange={(hasStopped) => seller.set({ hasStopped })}
        />
        <RecoveryButton
          panel={panel}
          title="cease"
          when={seller.hasStopped}
          sends={() => api.ceaseRecoveryPortion(order.id, case_id, portion.id, body)}
        />
      </>
    );
  }
  // A hold can be corrected only from the portion that it is bound to. A case with no portion_id
  // matches none.
  if (!isOnHold(one) || binding?.portion_id !== portion.id) return null;
  // Fixes the case and the revision as drawn; `photo` brings the fields that SellerReport adds.
  // The two flags can be constant because the button stays disabled until the `isSafe` toggle is
  // on.
  const correct = (photo: object) =>
    api.correctReadyRecovery(order.id, case_id, {
      ...photo,
      expected_revision,
      same_actual_goods: true,
      safe_goods_observed: true,
    });
  return (
    <>
      <Toggle title={text('safe')} value={seller.isSafe} onChange={(isSafe) => seller.set({ isSafe })} />
      <Button
        literal
        secondary
        title={text('correctionPhoto')}
        disabled={!seller.mayPhotograph || !seller.isSafe}
        onPress={() => seller.openCamera(correct)}
      />
    </>
  );
}

export function SellerReport({ panel, seller }: Props) {
  const { api, order, text } = panel;
  const { target, camera, cause } = seller;
  // Trimmed once, so the lines shown in the camera are the same text that is sent with the photo.
  const [reason, location] = [panel.reason.trim(), seller.location.trim()];
  // Takes the name from the portion's first line only. The data is untyped, so each level is
  // opened leniently, and an empty result gives way to the panel's title below.
  const product = publicProductName(
    fieldsOf(fieldsOf(listOf(panel.portion?.lines)[0]).snapshot).snapshot,
    panel.language,
  );

  async function sendPhoto({ content_base64, sha256, app_capture }: CameraPhotoPayload): Promise<void> {
    if (!camera) return;
    // Picks three fields of the payload, so nothing else from the camera is sent. The typed reason
    // goes out twice, also as `condition`.
    await panel.sendPhoto(() =>
      camera.send({ content_base64, sha256, app_capture, reason, condition: reason, location_description: location }),
    );
    // Reached only when the send succeeds. A failure is thrown on to CameraCapture and leaves the
    // request in place.
    seller.set({ camera: null });
  }

  // The camera stands outside the target check because a correction needs it even when there is
  // nothing to report. With no request pending, its identity is undefined and never equals the
  // panel's, so it stays hidden. A report's sender keeps the `cause` that was chosen when its
  // camera was opened.
  return (
    <>
      {(target || panel.list?.cases.some(isOnHold)) && (
        <Field title={text('location')} value={seller.location} onChange={(typed) => seller.set({ location: typed })} />
      )}
      {target && (
        <>
          <Notice text={text('report')} />
          {CAUSES.map((one) => (
            <Button
              key={one}
              literal
              secondary
              title={`${one === cause ? '✓ ' : ''}${text(one)}`}
              disabled={panel.isBlocked}
              onPress={() => seller.set({ cause: one })}
            />
          ))}
          <Button
            literal
            title={text('photo')}
            disabled={!seller.mayPhotograph}
            onPress={() =>
              seller.openCamera((photo) =>
                api.reportReadyRecovery(order.id, target.subject_id, {
                  ...photo,
                  subject_kind: target.subject_kind,
                  subject_revision: target.subject_revision,
                  cause,
                }),
              )
            }
          />
        </>
      )}
      <CameraCapture
        visible={camera?.identity === panel.identity}
        purpose="GENERAL_PICKUP"
        t={panel.t}
        presentation={{
          title: text('photo'),
          product: product || text('title'),
          lines: [reason, location],
          layout: 'business',
        }}
        onCancel={() => seller.set({ camera: null })}
        onCapture={sendPhoto}
      />
    </>
  );
}
