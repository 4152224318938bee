import { isPlainRecord } from '#engine/foundation/jsonValues.ts';
import { hasControlCharacters, isTextOf } from '../recordKinds.ts';
import { MAX_ADVISOR_EMAIL_CHARS, MAX_ADVISOR_NAME_CHARS } from '../recordLimits.ts';

/** Identifies the adviser in records that a firm keeps as evidence. */
export interface AdvisorIdentity {
  /** A UUID, which stays the same when the name or the e-mail changes. */
  readonly accountId: string;
  readonly displayName: string;
  readonly email: string | null;
}

/** Null if the value is no valid identity. */
export function parseAdvisorIdentity(value: unknown): AdvisorIdentity | null {
  if (!isPlainRecord(value)) return null;
  const { accountId, displayName, email } = value;
  if (!isAccountUuid(accountId) || !isAdvisorName(displayName)) return null;
  if (email !== null && !isName(email, MAX_ADVISOR_EMAIL_CHARS)) return null;
  return { accountId, displayName, email };
}

export function isAccountUuid(value: unknown): value is string {
  return (
    typeof value === 'string' &&
    /^[\da-f]{8}-[\da-f]{4}-[1-8][\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/i.test(value)
  );
}

export function isAdvisorName(value: unknown): value is string {
  return isName(value, MAX_ADVISOR_NAME_CHARS);
}

function isName(value: unknown, maxChars: number): value is string {
  return isTextOf(value, 1, maxChars) && value === value.trim() && !hasControlCharacters(value);
}
