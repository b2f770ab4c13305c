/** The accounts of the local service that the workbench signs in as. */
export const WORKBENCH_PEOPLE = {
  owner: { phone: '+992900001001', fullName: 'Dilshod Karimov', role: 'passenger' },
  preparer: { phone: '+992900001002', fullName: 'Nigora Azimova', role: 'passenger' },
  newcomer: { phone: '+992900001003', fullName: 'Sitora Nazarova', role: 'passenger' },
  courier: { phone: '+992900002001', fullName: 'Jamshed Olimov', role: 'driver' },
  shopper: { phone: '+992900003001', fullName: 'Farrukh Sharipov', role: 'driver' },
} as const;

export type WorkbenchPerson = keyof typeof WORKBENCH_PEOPLE;

export const WORKBENCH_PASSWORD = 'rivers';
