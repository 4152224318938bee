import { clientLibrary } from '../library/clientLibrary.ts';
import { planRecordErrorText } from './planRecordErrorCopy.ts';

/** Saves these records as a file. Returns a notice for the user, or null if the user canceled. */
export async function exportPlanRecords(
  ids: readonly string[],
  saved: (fileName: string) => string,
): Promise<string | null> {
  const file = await clientLibrary()
    .savePlanRecordsPackage([...ids])
    .catch(() => null);
  if (!file) return planRecordErrorText('storage_error');
  if (file.ok) return saved(file.name);
  return file.reason === 'canceled' ? null : planRecordErrorText(file.reason);
}
