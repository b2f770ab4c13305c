/**
 * The phone's map library stops asking for tiles while the phone is offline, also those that the phone itself serves.
 * This tells it to go on.
 */
export type TreatMapAsConnected = () => void;
