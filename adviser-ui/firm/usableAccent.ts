import type { FirmProfile } from '#archive-parser/records/firm/firmProfileRules.ts';
import { DEFAULT_ACCENT_COLOR } from '#planner-ui/reports/reportBranding.tsx';

/** A colour picker knows no names and no short forms, which a stored profile may have. */
export function usableAccent({ accentColor = '' }: FirmProfile): string {
  return /^#[0-9a-f]{6}$/i.test(accentColor) ? accentColor : DEFAULT_ACCENT_COLOR;
}
