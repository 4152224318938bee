import {
  LEGAL_TOPIC,
  LOCK_TOPIC,
  type SettingsTopic,
} from '#planner-ui/settings/settingsTopics.ts';

export const AI_TOPIC: SettingsTopic = { id: 'ai-connections', label: 'AI connections' };

/** The topics of the settings on a computer with a client library, in their order. */
export const SETTINGS_TOPICS: readonly SettingsTopic[] = [
  { id: 'who-is-working', label: 'Who is working' },
  AI_TOPIC,
  { id: 'integrations', label: 'CRM connections', address: '/settings/integrations' },
  { id: 'backups', label: 'Backups and restoring' },
  LOCK_TOPIC,
  { id: 'governance', label: 'Record governance' },
  { id: 'offboarding', label: 'Remove a client', address: '/settings/offboarding' },
  LEGAL_TOPIC,
];
