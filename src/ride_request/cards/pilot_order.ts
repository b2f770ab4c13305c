import { useIsFocused } from '@react-navigation/native';
import { useEffect, useState, useSyncExternalStore } from 'react';
import { getSignInGeneration, subscribeSignInGeneration } from '../../core_api/core_client';
import { readUntilAnswered } from '../../core_api/read_until_answered';
import type { RideClass, SelectablePaymentMethod } from '../../core_api/ride_create_result';
import type { CorePreRideRouteIdentity, PilotAdmissionPreview, PilotMembership } from '../records';
import { pilotAdmissionRequest, pilotAPI } from './pilot_admission';

export type PilotMembershipId = PilotMembership['id'];

export type PilotOrderState = {
  members: PilotMembership[];
  /** Null is the ordinary ride, or that nothing is chosen yet. */
  selected: PilotMembershipId | null;
  preview: PilotAdmissionPreview | null;
  /** The list is on its way, or the passenger has to pick from it. */
  choosing: boolean;
  error: boolean;
  /** Whether the ride may be requested, as far as the programme goes. */
  ready: boolean;
  select: (id: PilotMembershipId | null) => void;
  refresh: () => void;
};

/** For a country and city. Null as the id is the ordinary ride. */
export type PilotChoice = { scope: string; id: PilotMembershipId | null };

/** What the passenger has picked for this request, kept by whoever keeps the request. */
type KeptChoice = { choice: PilotChoice | null; keep: (choice: PilotChoice) => void };

type MembershipList = { scope: string; members: PilotMembership[]; error: boolean };
type Admission = { key: string; preview: PilotAdmissionPreview | null; error: boolean };

/** The passenger's company programmes for one screen, and what the chosen one pays of the ride on it. */
export function usePilotOrder(
  identity: CorePreRideRouteIdentity | null,
  vehicleClass: RideClass,
  paymentMethod: SelectablePaymentMethod | null,
  place: string,
  active: boolean,
  { choice, keep }: KeptChoice,
): PilotOrderState {
  const signIn = useSyncExternalStore(subscribeSignInGeneration, getSignInGeneration);
  const focused = useIsFocused();
  const [refreshes, setRefreshes] = useState(0);
  const [list, setList] = useState<MembershipList | null>(null);
  const [automatic, setAutomatic] = useState<PilotChoice | null>(null);
  const [admission, setAdmission] = useState<Admission | null>(null);

  const scope = `${signIn}:${place}`;
  const ownList = list?.scope === scope ? list : null;
  const ownAutomatic = automatic?.scope === scope ? automatic : null;
  const ownChoice = choice?.scope === place ? choice : ownAutomatic;
  const selected = ownChoice?.id ?? null;
  const members = ownList?.members ?? [];

  // biome-ignore lint/correctness/useExhaustiveDependencies: a refresh asks again for the same.
  useEffect(() => {
    if (!focused) return;
    let live = true;
    const isCurrent = () => live && getSignInGeneration() === signIn;
    setList(null);
    const end = readUntilAnswered(
      async () => {
        const offered = await pilotAPI.listMemberships();
        if (!isCurrent()) return true;
        setList({ scope, members: offered, error: false });
        setAutomatic((made) => (made?.scope === scope ? made : onlyChoice(scope, offered)));
        return true;
      },
      () => isCurrent() && setList({ scope, members: [], error: true }),
    );
    return () => {
      live = false;
      end();
    };
  }, [focused, signIn, scope, refreshes]);

  const asked =
    selected !== null && identity && paymentMethod
      ? pilotAdmissionRequest(selected, identity, vehicleClass, paymentMethod)
      : null;
  const key = JSON.stringify([scope, asked]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the key stands for the request; a refresh asks again.
  useEffect(() => {
    if (!active || !focused || !asked) return;
    let live = true;
    const take = (preview: PilotAdmissionPreview | null) => {
      if (live && getSignInGeneration() === signIn) setAdmission({ key, preview, error: preview === null });
      return true;
    };
    const end = readUntilAnswered(
      async () => take(await pilotAPI.previewAdmission(asked)),
      () => take(null),
    );
    return () => {
      live = false;
      end();
      setAdmission(null);
    };
  }, [active, focused, signIn, key, refreshes]);

  const ownAdmission = focused && admission?.key === key ? admission : null;
  const preview = ownAdmission?.preview ?? null;
  const hasToPick = (members.length > 1 || ownList?.error === true) && !ownChoice;
  const choosing = !ownList || hasToPick;
  return {
    members,
    selected,
    preview,
    choosing,
    error: ownList?.error === true || ownAdmission?.error === true,
    ready: !choosing && (selected === null || preview?.admission_ready === true),
    select: (id) => keep({ scope: place, id }),
    refresh: () => setRefreshes((count) => count + 1),
  };
}

/** One programme is taken by itself, none leaves the ordinary ride; among several the passenger picks. */
function onlyChoice(scope: string, offered: PilotMembership[]): PilotChoice | null {
  if (offered.length > 1) return null;
  return { scope, id: offered[0]?.id ?? null };
}
