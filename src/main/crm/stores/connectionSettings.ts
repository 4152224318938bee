import type { RecordReaders } from './recordState.ts';

export interface ConnectionSettings {
  readonly timezone: string;
  readonly customFields: CustomFieldIds;
}

/** The ids or names of custom fields in the CRM. A field that nobody has chosen is missing. */
export interface CustomFieldIds {
  readonly planStatusFieldId?: string;
  readonly reviewDateFieldId?: string;
}

export interface ConnectionSettingsOptions {
  readonly resolveConnectionSettings?: (connectionId: string) => ConnectionSettings | null;
  readonly records?: Pick<RecordReaders, 'getConnection'>;
  /** The fallback, like `customFields`, for connections that have no such setting themselves. */
  readonly timezone?: string;
  readonly customFields?: CustomFieldIds;
}

/** Reads the settings anew each time: they may have changed since the last batch. */
export function createConnectionSettingsResolver({
  resolveConnectionSettings,
  records,
  timezone = 'UTC',
  customFields = {},
}: ConnectionSettingsOptions): (connectionId: string) => ConnectionSettings {
  const fallback = { timezone, customFields };
  return (connectionId) => {
    if (resolveConnectionSettings) return resolveConnectionSettings(connectionId) ?? fallback;
    const row = records?.getConnection(connectionId);
    if (!row) return fallback;
    const planStatusFieldId = row.planStatusFieldId ?? customFields.planStatusFieldId;
    const reviewDateFieldId = row.reviewDateFieldId ?? customFields.reviewDateFieldId;
    return {
      timezone: row.timezone || timezone,
      customFields: {
        ...(planStatusFieldId && { planStatusFieldId }),
        ...(reviewDateFieldId && { reviewDateFieldId }),
      },
    };
  };
}
