/*
 * Gathers the sign-in, the service access and the page's standing into one set of inputs, so that
 * such panels follow the same session and reads as the page.
 */
import { useSeller, useSellerState } from '../seller_context';
import { projectionOf } from '../store/seller_state';
import { isUnsettled } from './portion_state';

/** For the panels of the portion's page that read and write by themselves. */
export function usePanelInputs() {
  const { workspace, language, t } = useSeller();
  const { api, watchProtocol } = workspace.owner;
  // An unsettled write turns the panels off, and the refresh version is 0 until a projection has
  // been read.
  const standing = useSellerState((state) => ({
    actor: state.session.actor,
    generation: state.session.generation,
    enabled: state.session.active,
    disabled: isUnsettled(state),
    refreshVersion: projectionOf(state)?.readEpoch ?? 0,
  }));
  return { ...standing, api, watchProtocol, language, t, onChanged: workspace.refresh };
}
