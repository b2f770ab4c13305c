/**
 * Sorts packages into sellers and lines and counts how many have been accepted. packingGroups
 * builds the nested maps, and packingProgress flattens them again to count finished lines next to
 * single packages. A line is finished when each of its packages is accepted.
 */
export type WorkPackingPackage = {
  business_id?: string | null;
  point_id?: string | null;
  seller_portion_id?: string | null;
  source_type?: string | null;
  seller_name?: string | null;
  line_id?: string | null;
  package_id: string;
  item_check_required?: boolean | null;
  item_check?: { outcome?: string | null } | null;
  product_names?: Readonly<Record<string, string | null | undefined>> | null;
  product_name?: string | null;
  quantity?: string | number | null;
  unit?: string | null;
};

export type PackingGroup = { key: string; name: string | null | undefined; lines: Map<string, WorkPackingPackage[]> };

/** By seller, and within a seller by line, each in the order of its first package. */
export function packingGroups(packages: readonly WorkPackingPackage[]): PackingGroup[] {
  const groups = new Map<string, PackingGroup>();
  for (const pack of packages) {
    // JSON keeps the four parts apart whatever they contain, and writes undefined as null, so a
    // missing and a null id share a group.
    const key = JSON.stringify([pack.business_id, pack.point_id, pack.seller_portion_id, pack.source_type]);
    const group: PackingGroup = groups.get(key) ?? { key, name: pack.seller_name, lines: new Map() };
    // A package without a line id, or with an empty one, is filed under its own id.
    const line = pack.line_id || pack.package_id;
    group.lines.set(line, [...(group.lines.get(line) ?? []), pack]);
    groups.set(key, group);
  }
  return [...groups.values()];
}

const isAccepted = (pack: WorkPackingPackage) => pack.item_check?.outcome === 'ACCEPTED';

export const isLineAccepted = (line: readonly WorkPackingPackage[]): boolean => line.every(isAccepted);

/** "accepted / all". Null unless every package has to be inspected: the count could never be full. */
export function packingProgress(packages: readonly WorkPackingPackage[]): { lines: string; packages: string } | null {
  if (!packages.every((pack) => pack.item_check_required === true)) return null;
  // Two packages on one line with one accepted, and a third accepted on another line, give "1 / 2"
  // lines and "2 / 3" packages. An empty list gives "0 / 0".
  const lines = packingGroups(packages).flatMap((group) => [...group.lines.values()]);
  return {
    lines: `${lines.filter(isLineAccepted).length} / ${lines.length}`,
    packages: `${packages.filter(isAccepted).length} / ${packages.length}`,
  };
}
