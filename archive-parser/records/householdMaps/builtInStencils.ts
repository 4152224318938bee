/*
 * Holds four ready-made question lists and answers lookups by their ids. While the module loads,
 * `builtIn` expands each compact entry, whose prompts are tuples, into a full stencil with a
 * prefixed id. The resulting array is built once and shared by all callers. A lookup compares the
 * whole id, whereas the reserved check looks at the prefix alone, so an id can be reserved and
 * still not be found.
 */
import type { HouseholdMapPrompt, HouseholdMapStencil } from './stencilRules.ts';

/**
 * Has to stand above the array: the calls of `builtIn` run while the module loads, and reading a
 * `const` before its declaration throws a ReferenceError. The function itself may stand below,
 * since function declarations are hoisted. The prefix is part of every stencil id here, so
 * changing it would change all of them at once.
 */
const BUILT_IN_PREFIX = 'builtin-';

/**
 * The stencils that come with the program. Their ids must never change, because stencil runs and
 * archives refer to them.
 */
export const BUILT_IN_HOUSEHOLD_MAP_STENCILS: readonly HouseholdMapStencil[] = [
  builtIn('business-owner', 'Business owner', 'Business owner', 'A household that owns a company', [
    [
      'bo-entity-ownership',
      'Entity',
      'Who owns the company, and is the operating agreement on record?',
      'Ask for the latest signed agreement — names only, no values.',
    ],
    [
      'bo-key-person',
      'Insurance',
      'Is there key-person insurance, and whom does it insure?',
      'Ask who owns the policy and who would be paid.',
    ],
    [
      'bo-buy-sell',
      'Entity',
      'Is there a buy-sell agreement, how is it funded, and is it current?',
      'Ask when it was last reviewed and what would set it off.',
    ],
    [
      'bo-valuation',
      'Valuation',
      'Who valued the company last, and when?',
      'Note the source and the date here — no amounts.',
    ],
    [
      'bo-account-separation',
      'Accounts',
      'Are personal and business accounts kept apart?',
      'Ask which ones serve both — add no accounts from this list.',
    ],
    [
      'bo-succession',
      'Succession',
      'Is it written down who should take over the company?',
      'Ask whether the family and the partners know of it.',
    ],
    [
      'bo-guarantees',
      'Debt',
      'Has anyone in the household guaranteed debts of the company?',
      'Ask for the lender and the end date — no amounts.',
    ],
    [
      'bo-tax-classification',
      'Tax',
      'How is the company taxed?',
      'Confirm it with the tax preparer, and any change in view.',
    ],
  ]),
  builtIn('retiree', 'Retiree', 'Retiree', 'A household in retirement or close to it', [
    [
      're-ss-claiming',
      'Income',
      'At what age does each spouse plan to claim Social Security?',
      'Ask what the choice rests on — the plan holds the ages.',
    ],
    [
      're-rmd',
      'Accounts',
      'In which year do required minimum distributions start for each person?',
      'Confirm the dates of birth and any inherited accounts.',
    ],
    [
      're-pension',
      'Income',
      'Has the pension been elected, as a lump sum or as an annuity?',
      'Ask for the deadline and the survivor option — no amounts.',
    ],
    [
      're-medicare',
      'Health',
      'When does Medicare begin, and could income raise its premiums?',
      'Ask about employer coverage and one-time income.',
    ],
    [
      're-beneficiaries',
      'Estate',
      'Are the beneficiaries of all retirement accounts up to date?',
      'Ask for the confirmation of each custodian.',
    ],
    [
      're-spending-floor',
      'Spending',
      'What must be covered in the first years of retirement, whatever markets do?',
      'Ask what they would not give up — enter no plan values here.',
    ],
    [
      're-work',
      'Income',
      'Is part-time work or consulting planned?',
      'Ask for how long, and whether they count on it.',
    ],
    [
      're-ltc',
      'Health',
      'Is long-term care insured, or would the household pay for it?',
      'Ask who would help at home, and for any policy on record.',
    ],
  ]),
  builtIn(
    'widow-widower',
    'Widow or widower',
    'Widow/widower',
    'A household that has lost a spouse',
    [
      [
        'ww-ss-option',
        'Income',
        'Which Social Security benefit should be claimed first, their own or the survivor’s?',
        'Ask what has been filed so far, and when.',
      ],
      [
        'ww-account-title',
        'Accounts',
        'Which accounts of the deceased spouse still have to be retitled or inherited?',
        'Ask each custodian for its forms — add no accounts here.',
      ],
      [
        'ww-beneficiaries',
        'Estate',
        'Have all beneficiaries been reviewed since the death?',
        'Look for designations that still name the deceased spouse.',
      ],
      [
        'ww-cash-reserve',
        'Liquidity',
        'Is there enough cash for the next twelve months?',
        'Ask what can be reached before the estate is settled.',
      ],
      [
        'ww-pension-survivor',
        'Income',
        'Does a pension go on for the survivor, and is an election still open?',
        'Ask the plan’s administrator for the deadline.',
      ],
      [
        'ww-estate-status',
        'Estate',
        'How far along is the estate, or its probate?',
        'Ask for the name of the executor and of the attorney.',
      ],
      [
        'ww-filing-status',
        'Tax',
        'From which year does the tax filing status change?',
        'Confirm the year of death and any dependent child.',
      ],
      [
        'ww-life-insurance',
        'Insurance',
        'Has life insurance been paid, and what is the money meant for?',
        'Ask about claims still open — no amounts.',
      ],
    ],
  ),
  builtIn(
    'blended-family',
    'Blended family',
    'Blended family',
    'A household with children of earlier relationships',
    [
      [
        'bf-children',
        'Household',
        'Does the map show the children of this and of earlier relationships?',
        'Ask who depends on whom, and who lives where.',
      ],
      [
        'bf-beneficiaries',
        'Estate',
        'Do the beneficiary designations agree with the estate plan?',
        'Compare them with the will, one account at a time.',
      ],
      [
        'bf-nuptial',
        'Estate',
        'Is there a prenuptial or postnuptial agreement?',
        'Ask for its date, and where the signed copy is kept.',
      ],
      [
        'bf-support',
        'Obligations',
        'Is alimony or child support owed or received?',
        'Ask when it ends and whether insurance secures it.',
      ],
      [
        'bf-separate-property',
        'Accounts',
        'Which accounts does each spouse hold as separate property?',
        'Ask how they are kept apart — add no accounts here.',
      ],
      [
        'bf-home',
        'Estate',
        'Who gets the home at the first death?',
        'Confirm the title, and whether the survivor may stay.',
      ],
      [
        'bf-guardians',
        'Estate',
        'Who is named as trustee or guardian for minor children?',
        'Ask whether those named have agreed.',
      ],
      [
        'bf-prior-trusts',
        'Accounts',
        'Are there inherited IRAs or trusts from a prior spouse?',
        'Ask for the trust’s terms and who receives the rest.',
      ],
    ],
  ),
];

/**
 * A prompt in short form. The category comes before the label, unlike in the object built from it.
 * All four parts are strings, so the compiler does not notice when two are swapped: a question in
 * second place would simply become the category.
 */
type Prompt = readonly [id: string, category: string, label: string, instructions: string];

/**
 * Takes the id without its prefix, which is added here. `household` has to be a phrase without a
 * final period, because the period and a fixed sentence are appended to it. Ids are used as
 * written, so their uniqueness rests on the literals in the array.
 */
function builtIn(
  id: string,
  name: string,
  persona: string,
  household: string,
  prompts: readonly Prompt[],
): HouseholdMapStencil {
  // For the id `retiree` this gives `builtin-retiree` and a description that starts with "A
  // household in retirement or close to it. These are questions only". Prompt ids get no prefix:
  // `re-rmd` stays as it is. The revision and the time are literals shared by all these stencils,
  // so every start of the program yields equal objects, and editing a question does not move them.
  return {
    id: BUILT_IN_PREFIX + id,
    name,
    persona,
    description: `${household}. These are questions only — they hold no plan values.`,
    revision: 1,
    updatedAtIso: '2026-01-01T00:00:00.000Z',
    prompts: prompts.map(
      ([promptId, category, label, instructions]): HouseholdMapPrompt => ({
        id: promptId,
        label,
        instructions,
        category,
      }),
    ),
  };
}

/** Whether the id belongs to the built-in stencils of this version or of a later one. */
export function isReservedBuiltInHouseholdMapStencilId(id: string): boolean {
  // No list is consulted, so `builtin-other` is reserved although no stencil here has that id. The
  // comparison is case-sensitive, and a bare `retiree` is not reserved.
  return id.startsWith(BUILT_IN_PREFIX);
}

/**
 * Expects the full id: `builtin-retiree` finds a stencil, `retiree` gives undefined. A reserved id
 * that the array does not contain gives undefined too, so callers have to handle that case even
 * after the prefix check.
 */
export function findBuiltInHouseholdMapStencil(id: string): HouseholdMapStencil | undefined {
  // This hands out the array's own object, not a copy. `readonly` holds only in the types, so a
  // change made at run time would show up in every later lookup.
  return BUILT_IN_HOUSEHOLD_MAP_STENCILS.find((stencil) => stencil.id === id);
}
