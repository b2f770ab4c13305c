export const PORTRAIT = 'WORKING_PORTRAIT';
export const PERSON_DOCUMENT = 'PERSON_DOCUMENT';

/** A photo of one of these belongs to an application, not to the person. */
export const COURIER_EVIDENCE: readonly string[] = [
  'DRIVER_LICENSE',
  'VEHICLE_REGISTRATION',
  'VEHICLE_USE_RIGHT',
  'VEHICLE_FRONT',
  'VEHICLE_BACK',
  'VEHICLE_CABIN',
  'VEHICLE_PLATE',
];
