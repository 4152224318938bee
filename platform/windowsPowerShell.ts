import { join } from 'node:path';
import { env } from 'node:process';

/** By its full path: a bare name may find a program that somebody planted. */
export const WINDOWS_POWERSHELL = join(
  env['SystemRoot'] ?? 'C:\\Windows',
  'System32\\WindowsPowerShell\\v1.0\\powershell.exe',
);
