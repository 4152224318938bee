import { execFile } from 'node:child_process';
import { basename } from 'node:path';
import { promisify } from 'node:util';
import { WINDOWS_POWERSHELL } from '#platform/windowsPowerShell.ts';
import { parseX500AttributeValues } from './distinguishedName.ts';
import { UPDATE_PUBLISHER } from './release.ts';

export const AUTHENTICODE_TIMEOUT_MS = 30_000;

/**
 * Whether Windows confirms that the program's maker has signed a file. "unavailable" if Windows
 * could not tell.
 */
export type AuthenticodeVerdict = 'valid' | 'invalid' | 'unavailable';

export interface AuthenticodeVerifier {
  verify(filePath: string): Promise<AuthenticodeVerdict>;
}

type RunCheck = (filePath: string, timeoutMs: number) => Promise<{ readonly stdout: string }>;

export function createPowerShellAuthenticodeVerifier(
  run: RunCheck = defaultPowerShellExec,
  timeoutMs = AUTHENTICODE_TIMEOUT_MS,
): AuthenticodeVerifier {
  return {
    async verify(filePath) {
      if (filePath === '' || basename(filePath).includes('..')) return 'unavailable';
      try {
        const { stdout } = await run(filePath, timeoutMs);
        return parseAuthenticodeJson(stdout);
      } catch {
        return 'unavailable';
      }
    },
  };
}

/**
 * The path is passed in an environment variable. As part of the command, it could be run as code.
 */
const COMMAND = `
$signature = Get-AuthenticodeSignature -LiteralPath $env:ZQ_UPDATE_FILE
@{
  Status = [string]$signature.Status
  Subject = [string]$signature.SignerCertificate.Subject
} | ConvertTo-Json -Compress
`;

function defaultPowerShellExec(filePath: string, timeout: number): Promise<{ stdout: string }> {
  const options = ['-NoProfile', '-NonInteractive', '-ExecutionPolicy', 'Bypass'];
  return promisify(execFile)(WINDOWS_POWERSHELL, [...options, '-Command', COMMAND], {
    timeout,
    windowsHide: true,
    env: { ...process.env, ZQ_UPDATE_FILE: filePath },
  });
}

export function parseAuthenticodeJson(stdout: string): AuthenticodeVerdict {
  const report: unknown = JSON.parse(stdout);
  return typeof report === 'object' && report !== null
    ? classifyAuthenticodeResult(report)
    : 'unavailable';
}

/**
 * The statuses that count as an invalid signature. With any other status except "Valid", the answer
 * is "unavailable".
 */
const INVALID_STATUSES: readonly unknown[] = [
  'NotSigned',
  'HashMismatch',
  'NotTrusted',
  'NotSupportedFileFormat',
  'Incompatible',
];

function classifyAuthenticodeResult({
  Status,
  Subject,
}: {
  readonly Status?: unknown;
  readonly Subject?: unknown;
}): AuthenticodeVerdict {
  if (Status === 'Valid') {
    return publisherCommonName(Subject) === UPDATE_PUBLISHER ? 'valid' : 'invalid';
  }
  return INVALID_STATUSES.includes(Status) ? 'invalid' : 'unavailable';
}

const COMMON_NAME_TYPES: readonly string[] = ['CN', '2.5.4.3'];

/**
 * Returns the common name in a certificate's subject. Undefined unless there is exactly one,
 * because a second one could be anybody's.
 */
export function publisherCommonName(subject: unknown): string | undefined {
  if (typeof subject !== 'string') return undefined;
  const names = parseX500AttributeValues(subject.trim())
    ?.filter(({ type }) => COMMON_NAME_TYPES.includes(type.toUpperCase()))
    .map(({ value }) => value.trim());
  return names?.length === 1 && names[0] !== '' ? names[0] : undefined;
}
