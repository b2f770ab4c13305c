export type QuickActionKey = 'home' | 'work' | 'airport' | 'recent' | 'place1' | 'place2';

/** The shortcuts in the order in which they stand. */
export const quickActionEntries = [
  { key: 'home', text: 'savedPlaces.home', icon: 'home' },
  { key: 'work', text: 'savedPlaces.work', icon: 'business-center' },
  { key: 'airport', text: 'savedPlaces.airport', icon: 'local-airport' },
  { key: 'recent', text: 'savedPlaces.recent', icon: 'schedule' },
  { key: 'place1', text: 'savedPlaces.place1', icon: 'place' },
  { key: 'place2', text: 'savedPlaces.place2', icon: 'place' },
] as const satisfies readonly { key: QuickActionKey; text: string; icon: string }[];

export type QuickActionIcon = (typeof quickActionEntries)[number]['icon'];
