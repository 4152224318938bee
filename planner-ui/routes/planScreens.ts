import type { ComponentType } from 'react';
import type { PlanSectionKey } from '../editor/fields/sectionTitles.ts';
import { HouseholdSection } from '../editor/household/HouseholdSection.tsx';

type Screens = { readonly [Section in PlanSectionKey]?: ComponentType };

/** Where a plan is entered. They load with the workspace, so that going from one to the next is quick. */
export const EDITOR_SECTIONS: Screens = {
  household: HouseholdSection,
};

/** Where a plan is looked at. Each loads when it is first shown. */
export const ANALYSIS_PAGES: Screens = {};

export function hasScreen(section: PlanSectionKey): boolean {
  return section in EDITOR_SECTIONS || section in ANALYSIS_PAGES;
}
