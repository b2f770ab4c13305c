import { Listeners } from './listeners.web';
import { simulatedMemory } from './memory.web';

export type PermissionName = 'location' | 'notifications' | 'camera' | 'microphone' | 'photos';

type Permission = { status: 'granted' | 'denied' | 'undetermined'; refusals: number; willRefuse: boolean };

const fresh: Permission = { status: 'undetermined', refusals: 0, willRefuse: false };
const changes = new Listeners<PermissionName>();

const read = (name: PermissionName): Permission => simulatedMemory.read(`permission.${name}`) ?? fresh;

function write(name: PermissionName, permission: Permission): void {
  simulatedMemory.write(`permission.${name}`, permission);
  changes.tell(name);
}

/** The second refusal is Android's last question; from then on only the settings help. */
const canAskAgain = ({ status, refusals }: Permission) => status === 'granted' || refusals < 2;

/** The person says yes to every question until told otherwise. */
export const simulatedPermissions = {
  subscribe: changes.add,
  get(name: PermissionName): { status: Permission['status']; canAskAgain: boolean } {
    const permission = read(name);
    return { status: permission.status, canAskAgain: canAskAgain(permission) };
  },
  request(name: PermissionName): { status: Permission['status']; canAskAgain: boolean } {
    const permission = read(name);
    if (permission.status !== 'granted' && canAskAgain(permission)) {
      if (permission.willRefuse) write(name, { ...permission, status: 'denied', refusals: permission.refusals + 1 });
      else write(name, { ...permission, status: 'granted' });
    }
    return simulatedPermissions.get(name);
  },
  /** Granted now, as if switched on in the settings. */
  allow(name: PermissionName): void {
    write(name, { status: 'granted', refusals: 0, willRefuse: false });
  },
  /** Refused whenever the app asks; taken away at once when it was granted. */
  refuse(name: PermissionName): void {
    const { status, refusals } = read(name);
    write(name, { status: status === 'granted' ? 'denied' : status, refusals, willRefuse: true });
  },
  /** As after a new installation: not asked yet. */
  forget(name: PermissionName): void {
    write(name, fresh);
  },
};
