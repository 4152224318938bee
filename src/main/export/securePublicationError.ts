export type SecurePublicationFailure =
  'destination_exists' | 'identity_changed' | 'unsupported_destination' | 'publication_failed';

export class SecurePublicationError extends Error {
  override readonly name = 'SecurePublicationError';
  readonly reason: SecurePublicationFailure;

  constructor(reason: SecurePublicationFailure, cause?: unknown) {
    super(`The file could not be published: ${reason}`, { cause });
    this.reason = reason;
  }
}
