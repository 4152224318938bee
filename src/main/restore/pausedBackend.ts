import { CompleteExportError } from '#archive-parser/archive/exportFailure.ts';
import { acquireGuiBackendQuiesce } from '../processes/backendQuiesce.ts';

/**
 * Keeps the backend out of the library while its files are replaced or its records deleted. Returns
 * a function that lets it in again.
 */
export async function pauseBackend(userDataFolder: string): Promise<() => Promise<void>> {
  const paused = await acquireGuiBackendQuiesce(userDataFolder);
  if (!paused.ok) throw new CompleteExportError('backend_quiesce_failed');
  return paused.release;
}
