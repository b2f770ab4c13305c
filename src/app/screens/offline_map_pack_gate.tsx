/*
 * Draws the offline map pack gate and passes it no props.
 */
import { OfflineMapPackGateScreen } from '../../map_packs/gate/offline_map_pack_gate_screen';

export default function OfflineMapPackGateRoute() {
  return <OfflineMapPackGateScreen />;
}
