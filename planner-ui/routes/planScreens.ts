import type { PlanSectionKey } from '../editor/fields/sectionTitles.ts';

/** Where a plan is entered. */
export const EDITOR_SECTIONS = [
  'household',
  'social-security',
  'accounts',
  'insurance',
  'income',
  'income-floor',
  'spending',
  'strategy',
  'assumptions',
] as const satisfies readonly PlanSectionKey[];

/** Where a plan is looked at. */
export const ANALYSIS_PAGES = ['results'] as const satisfies readonly PlanSectionKey[];

/** Apart from the screens themselves, since they ask it where they can lead to. */
export function hasScreen(section: PlanSectionKey): boolean {
  return [...EDITOR_SECTIONS, ...ANALYSIS_PAGES].some((known) => known === section);
}
