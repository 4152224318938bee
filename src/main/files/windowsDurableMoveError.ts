export type WindowsDurableMoveFailure =
  'helper_unavailable' | 'destination_exists' | 'unsupported_destination' | 'move_failed';

/** ERROR_FILE_EXISTS and ERROR_ALREADY_EXISTS. */
const DESTINATION_EXISTS_ERRORS: readonly number[] = [80, 183];
/** ERROR_INVALID_FUNCTION, ERROR_NOT_SAME_DEVICE and ERROR_NOT_SUPPORTED. */
const UNSUPPORTED_DESTINATION_ERRORS: readonly number[] = [1, 17, 50];

export class WindowsDurableMoveError extends Error {
  readonly reason: WindowsDurableMoveFailure;

  constructor(reason: WindowsDurableMoveFailure, cause?: unknown) {
    super(`The durable move failed: ${reason}`, { cause });
    this.reason = reason;
  }
}

/**
 * Whether there is no helper: the program came without it, or this is not Windows. Callers then do
 * without it.
 */
export function isHelperUnavailable(error: unknown): boolean {
  return error instanceof WindowsDurableMoveError && error.reason === 'helper_unavailable';
}

/** Finds the reason of a failure in what the helper wrote to its error output. */
export function translateFailure(errorOutput: string, cause: unknown): WindowsDurableMoveError {
  const windowsError = parseWindowsError(errorOutput);
  if (windowsError !== null) {
    if (DESTINATION_EXISTS_ERRORS.includes(windowsError)) {
      return new WindowsDurableMoveError('destination_exists', cause);
    }
    if (UNSUPPORTED_DESTINATION_ERRORS.includes(windowsError)) {
      return new WindowsDurableMoveError('unsupported_destination', cause);
    }
  }
  return new WindowsDurableMoveError('move_failed', cause);
}

/** The helper names the system's error in a line such as "Windows error 183". */
function parseWindowsError(errorOutput: string): number | null {
  const number = /^Windows error (\d+)\r?$/m.exec(errorOutput)?.[1];
  return number === undefined ? null : Number(number);
}
