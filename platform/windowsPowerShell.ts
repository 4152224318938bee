import { join } from 'node:path';
import { env } from 'node:process';

/** The full path, because a bare name could start another program that somebody planted. */
export const WINDOWS_POWERSHELL = join(
  env['SystemRoot'] ?? 'C:\\Windows',
  'System32\\WindowsPowerShell\\v1.0\\powershell.exe',
);
