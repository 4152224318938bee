/**
 * The address is built from the anchor, so both change together.
 */
export const AUDIT_LEDGER_ANCHOR = 'audit-ledger';
export const AUDIT_LEDGER_ADDRESS = `/firm#${AUDIT_LEDGER_ANCHOR}`;
