/*
 * Chooses between the plain frame and, in the business look, a managed one that adds its own
 * header, a fold for further options and a main action at the foot. A `BusinessPrimaryAction`
 * among the content hands its button up through the surface context, and the managed frame draws
 * it in the footer. The fold's state goes down through the options context. Both are tied to an
 * identity of the page, so nothing opened or offered on one page carries over to the next.
 */
import { createContext, useMemo, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { orvaColors } from '../../../../visual_kit/shop/design_tokens';
import { useBusinessVisual } from '../../../../visual_kit/shop/looks';
import { OrvaText } from '../../../../visual_kit/shop/orva_text';
import { IconButton } from '../../controls/icon_button';
import { additionalActionsText } from '../../copy/business/business_page_copy';
import { Frame, type FrameProps } from '../../frame/frame';
import { BuyerOrderSurfaceContext, type Presentation, useBuyerOrderSurface } from '../../frame/order_surface';
import type { RecoveryKind } from '../../recovery/recovery_copy';
import { recoveryKind } from '../../recovery/recovery_kind';
import { BusinessHeader } from '../business/business_header';
import { businessStyles } from '../business/business_styles';
import type { InBusiness } from '../by_look';
import { BUSINESS_PRIMARY } from './business_actions';
import { BusinessOptionsContext } from './business_options';

export type BusinessFrameProps = FrameProps & {
  /** One muted line under the title. */
  summary?: string;
  /** What the primary action rests on: with another one, an earlier press is void. */
  actionIdentity?: string;
  /**
   * False removes only the ellipsis button. The options context is still provided, so a
   * `BusinessOptionsAction` in the content can still unfold them.
   */
  optionsEnabled?: boolean;
};

/** The kind of the page's present trouble. */
export const BusinessPageIssue = createContext<RecoveryKind | null>(null);

export function BusinessFrame(page: BusinessFrameProps) {
  const look = useBusinessVisual();
  // A given recovery kind wins; the error is classified only without one.
  const issue = page.recovery?.kind ?? (page.error ? recoveryKind(page.error) : null);
  return (
    <BusinessPageIssue value={issue}>
      {look ? <ManagedBusinessFrame {...page} look={look} /> : <Frame {...page} />}
    </BusinessPageIssue>
  );
}

function ManagedBusinessFrame(props: InBusiness<BusinessFrameProps>) {
  const { look, summary, actionIdentity, optionsEnabled = true, ...page } = props;
  // JSON keeps the parts apart, where joined text could run together. An omitted part is written
  // as null, so leaving `inactive` out and passing false make two different identities.
  const identity = JSON.stringify([look.identity, page.pageKey ?? page.title, page.readIdentity, page.inactive]);
  const [fold, setFold] = useState({ identity, open: false });
  // Setting state while rendering makes React render again before it shows anything, so the new
  // page never appears with the old page's options open. The comparison ends the loop.
  if (fold.identity !== identity) setFold({ identity, open: false });
  const { open } = fold;
  // A `show` kept from an earlier page stores that page's identity, which the check above turns
  // back into closed.
  const options = useMemo(() => ({ open, show: () => setFold({ identity, open: true }) }), [identity, open]);
  // `actionIdentity` counts here but not in `identity`, so new facts renew the action without
  // folding the options.
  const surface = useBuyerOrderSurface(JSON.stringify([identity, actionIdentity]), [BUSINESS_PRIMARY], !page.inactive);
  const action = surface.presentation?.action;

  const toolbar = (
    <>
      {page.toolbar ?? look.toolbar}
      {optionsEnabled && (
        <IconButton
          icon="ellipsis"
          label={additionalActionsText(look.language)}
          expanded={open}
          onPress={() => setFold({ identity, open: !open })}
        />
      )}
    </>
  );
  // Used only if the page brings no header of its own; one that does also replaces the summary,
  // the toolbar and its ellipsis button.
  const header = (
    <View>
      <BusinessHeader title={surface.presentation?.title ?? page.title ?? ''} back={page.back} toolbar={toolbar} />
      {summary ? (
        <OrvaText numberOfLines={1} style={[businessStyles.label, styles.summary]}>
          {summary}
        </OrvaText>
      ) : null}
    </View>
  );
  const footer = (
    <>
      {action && <PrimaryButton {...action} />}
      {page.footer}
    </>
  );
  return (
    <BuyerOrderSurfaceContext value={surface.context}>
      <BusinessOptionsContext value={options}>
        <Frame {...page} header={page.header ?? header} footer={footer} />
      </BusinessOptionsContext>
    </BuyerOrderSurfaceContext>
  );
}

export function PrimaryButton({ title, disabled, onPress }: NonNullable<Presentation['action']>) {
  return (
    <Pressable
      role="button"
      testID="business-primary-action"
      aria-label={title}
      disabled={disabled}
      onPress={onPress}
      style={[businessStyles.button, styles.primary, disabled && styles.off]}
    >
      <OrvaText style={[businessStyles.buttonText, disabled && styles.offText]}>{title}</OrvaText>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  summary: { paddingHorizontal: 20, paddingBottom: 6 },
  primary: { justifyContent: 'center', marginHorizontal: 16, marginVertical: 8 },
  off: { borderColor: orvaColors.pale, backgroundColor: orvaColors.pale },
  offText: { color: orvaColors.muted },
});
