export interface SettingsTopic {
  /** The id of the topic and of its panel, whose address is "/settings#" with this id. */
  readonly id: string;
  readonly label: string;
  /** The address of the topic's own page, if it has one instead of a panel. */
  readonly address?: string;
}

export const LOCK_TOPIC: SettingsTopic = { id: 'lock', label: 'Inactivity lock' };
export const LEGAL_TOPIC: SettingsTopic = { id: 'legal', label: 'Legal & about' };
