import { OfflineMapPackGateScreen } from '../../map_packs/offline_map_pack_gate_screen';

export default function OfflineMapPackGateRoute() {
  return <OfflineMapPackGateScreen />;
}
