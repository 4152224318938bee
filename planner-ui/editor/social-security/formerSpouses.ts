import type { FormerSpouse } from '#engine/model/plan.ts';
import {
  DIVORCED_MIN_MARRIAGE_YEARS,
  SURVIVOR_MIN_MARRIAGE_YEARS,
} from '#engine/socialSecurity/maritalBenefits.ts';
import { newId } from '../newId.ts';

type Relationship = FormerSpouse['relationship'];

interface RelationshipWords {
  /** The title of a record with this relationship. */
  readonly kind: string;
  /** The label of the relationship in a choice. */
  readonly option: string;
  readonly addLabel: string;
  readonly minMarriageYears: number;
  readonly marriageHint: string;
  /** The warning about a marriage shorter than `minMarriageYears`. */
  readonly tooShort: string;
}

export const RELATIONSHIPS: Readonly<Record<Relationship, RelationshipWords>> = {
  divorced: {
    kind: 'Divorced ex',
    option: 'Living ex (divorced-spousal)',
    addLabel: '+ Divorced ex-spouse',
    minMarriageYears: DIVORCED_MIN_MARRIAGE_YEARS,
    marriageHint: `${DIVORCED_MIN_MARRIAGE_YEARS}+ for divorced-spousal.`,
    tooShort: `A divorced-spousal benefit needs a marriage of ${DIVORCED_MIN_MARRIAGE_YEARS} or more years.`,
  },
  deceased: {
    kind: 'Deceased spouse',
    option: 'Deceased spouse (widow/widower)',
    addLabel: '+ Deceased spouse',
    minMarriageYears: SURVIVOR_MIN_MARRIAGE_YEARS,
    marriageHint: `${survivorFloorLabel()} minimum.`,
    tooShort: `A survivor benefit needs a marriage of at least ${survivorFloorLabel()}.`,
  },
  'surviving-divorced': {
    kind: 'Deceased divorced ex',
    option: 'Deceased divorced ex (survivor)',
    addLabel: '+ Deceased divorced ex',
    minMarriageYears: DIVORCED_MIN_MARRIAGE_YEARS,
    marriageHint: `${DIVORCED_MIN_MARRIAGE_YEARS}+ before divorce for surviving-divorced.`,
    tooShort: `A surviving-divorced survivor benefit needs a marriage of ${DIVORCED_MIN_MARRIAGE_YEARS} or more years before divorce.`,
  },
};

export const RELATIONSHIP_KEYS: readonly Relationship[] = [
  'divorced',
  'deceased',
  'surviving-divorced',
];

function survivorFloorLabel(): string {
  const months = SURVIVOR_MIN_MARRIAGE_YEARS * 12;
  return Number.isInteger(months) ? `${months} months` : `${SURVIVOR_MIN_MARRIAGE_YEARS} years`;
}

export function newFormerSpouse(relationship: Relationship): FormerSpouse {
  return {
    id: newId(),
    relationship,
    dob: '1960-01-01',
    piaMonthly: 0,
    marriageYears: relationship === 'deceased' ? 1 : 10,
    remarriedAtAge: null,
  };
}
