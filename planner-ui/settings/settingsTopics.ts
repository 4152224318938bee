/** A subject of the settings, as their list names it. */
export interface SettingsTopic {
  /** Of its panel. In an address it follows "/settings#". */
  readonly id: string;
  readonly label: string;
  /** Where it has a page of its own in place of a panel. */
  readonly address?: string;
}

export const LOCK_TOPIC: SettingsTopic = { id: 'lock', label: 'Inactivity lock' };
export const LEGAL_TOPIC: SettingsTopic = { id: 'legal', label: 'Legal & about' };
