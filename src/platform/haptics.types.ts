/** Short vibrations. None of them ever fails. */
export interface Haptics {
  selection(): void;
  impact(strength: 'light' | 'medium' | 'heavy'): void;
  notification(kind: 'success' | 'warning' | 'error'): void;
}
