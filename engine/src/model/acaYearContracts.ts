/*
 * Defines what a marketplace contract of one coverage year may contain, in two forms told apart by
 * `premiumBasis`. The stated form carries region, tax family and monthly premiums, and
 * `checkMembers` adds the rules that span several of its rows. The other form holds little more
 * than the facts of the return, which both share, and refuses the members that are derived from
 * the plan. The exported types are inferred from the schemas, so an edit of a schema changes them
 * as well.
 */
import * as z from 'zod';
import { calendarYear, idSchema, nonNegative, variants, withRules } from './fieldKinds.ts';
import type { AddIssue } from './planIssue.ts';

export const ACA_TAX_EXEMPT_INTEREST_DESCRIPTION =
  "The tax family's tax-exempt interest of the year, which the premium tax credit adds to " +
  'income. "known": the amount is given. "notApplicable": there is none. "unknown": the year\'s ' +
  "credit is left unpriced, unless the plan's own accounts produce such interest in that year.";

export const ACA_FOREIGN_EXCLUSION_DESCRIPTION =
  'Foreign earned income and housing amounts excluded from income that year, which the premium ' +
  'tax credit adds back. "known": the amount is given. "notApplicable": there is none. ' +
  '"unknown": the year\'s credit is left unpriced.';

const state = 'Whether the amount is known, there is none, or it is unknown.';
/**
 * The amount has to be written as null, not left out: `{ state: 'notApplicable' }` alone is
 * refused, and so is `unknown` with an amount of 0.
 */
const noAmount = z.null().describe('Null, since no amount is given.');

/** An amount of a tax return. `state` says whether it is known, there is none, or it is unknown. */
export const acaCharacterizedAmountSchema = variants('state', [
  z.object({
    state: z.literal('known').describe(state),
    amount: nonNegative.describe('The amount, in dollars of the coverage year.'),
  }),
  z.object({ state: z.literal('notApplicable').describe(state), amount: noAmount }),
  z.object({ state: z.literal('unknown').describe(state), amount: noAmount }),
]);

/**
 * Facts of a tax return that the engine does not model. The year's credit is left unpriced unless
 * the household rules out each of them.
 */
export const acaYearContractAssertionsSchema = z.object({
  coverageEligibility: z
    .enum(['supported', 'unsupported'])
    .describe(
      '"supported": every covered member is eligible for the credit on the facts that are ' +
        'modeled; from 2027 also, every lawfully present member of the tax family is a lawful ' +
        'permanent resident, a Cuban and Haitian entrant, or a resident under a Compact of Free ' +
        'Association.',
    ),
  form8814: ruledOut(
    "no parent in the tax family reports a child's interest or dividends on Form 8814 that year.",
  ),
  specialAllocation: ruledOut(
    'no Form 8962 allocation applies that year, as for a policy shared with another tax family ' +
      'or a marriage or divorce during the year.',
  ),
  marriedFilingSeparatelyException: ruledOut(
    'no exception for married people filing separately (domestic abuse or spousal abandonment) ' +
      'is claimed that year.',
  ),
  selfEmployedHealthInsuranceDeduction: ruledOut(
    'no one in the tax family deducts these premiums as self-employed health insurance that year.',
  ),
  otherMaterialFacts: z
    .enum(['none', 'unsupported'])
    .describe('"none": no other fact that is not modeled bears on the year\'s credit.'),
});

const year = calendarYear.describe('The coverage year.');

/**
 * Spread into both forms, so a fact added here becomes part of each. An `unsupported` answer
 * passes validation; a contract that parses can therefore still leave its year's credit unpriced.
 */
const returnFacts = {
  taxExemptInterest: acaCharacterizedAmountSchema.describe(ACA_TAX_EXEMPT_INTEREST_DESCRIPTION),
  foreignExclusionAddback: acaCharacterizedAmountSchema.describe(ACA_FOREIGN_EXCLUSION_DESCRIPTION),
  assertions: acaYearContractAssertionsSchema.describe(
    'Facts of the return that are not modeled. Unless each is ruled out by the first of its ' +
      "answers, the year's credit is left unpriced.",
  ),
};

/**
 * A dependent need not be a person of the plan, so ids are compared within the contract and not
 * with the plan's people. The rule of one primary concerns the whole list and is left to
 * `checkMembers`.
 */
const taxFamilyMemberSchema = z.object({
  personId: idSchema.describe('A person of the plan, or a dependent whom the plan does not model.'),
  relationship: z
    .enum(['primary', 'spouse', 'dependent'])
    .describe('One primary, a spouse on a joint return, and any dependents.'),
  requiredToFile: z
    .enum(['required', 'notRequired', 'unknown'])
    .describe(
      "Whether the member must file a return. A dependent's income counts only then. " +
        '"unknown" leaves the year\'s credit unpriced.',
    ),
  magi: nonNegative.describe(
    "A dependent's own modified AGI, added to household income when the dependent must file. Not " +
      'read for the primary and the spouse, whose income is projected.',
  ),
});

/**
 * The position in a list is the month, so index 0 is January and 11 is December. Months without
 * coverage are written as 0 and cannot be left out: coverage from March on is two zeros followed
 * by ten premiums.
 */
const coveredMemberSchema = z.object({
  personId: idSchema.describe('A member of the tax family who is enrolled in some month.'),
  enrollmentPremiumByMonth: z
    .array(nonNegative)
    .length(12)
    .describe(
      "The full premium of the member's plan for each month from January on, before any credit, " +
        'in dollars of the coverage year. 0: no Marketplace coverage in that month.',
    ),
  slcspBenchmarkPremiumByMonth: z
    .array(nonNegative)
    .length(12)
    .describe(
      'The premium of the second-lowest-cost silver plan (SLCSP) that applies to the member, for ' +
        'each month from January on. The credit is measured against it in months with enrollment.',
    ),
});

/** A contract whose region, tax family and premiums are stated by the household. */
export const acaStatedYearContractSchema = withRules(
  z.object({
    year,
    premiumBasis: z
      .exactOptional(z.literal('stated'))
      .describe(
        "The premiums are the coverage year's actual figures, used as written and never grown " +
          'with inflation. Absent means the same.',
      ),
    fplRegion: z
      .enum(['contiguous', 'alaska', 'hawaii'])
      .describe(
        'Which table of the federal poverty line applies: of the 48 contiguous states and DC, of ' +
          'Alaska, or of Hawaii.',
      ),
    taxFamilyMembers: z
      .array(taxFamilyMemberSchema)
      .min(1)
      .describe(
        "Everyone on the year's return, covered or not. Their number sets the poverty line.",
      ),
    coveredMembers: z
      .array(coveredMemberSchema)
      .min(1)
      .describe('The members with Marketplace coverage and their monthly premiums.'),
    ...returnFacts,
  }),
  checkMembers,
);

/**
 * A contract whose region, tax family and premiums are derived from the plan. It cannot contain
 * them itself.
 */
export const acaPremiumFieldYearContractSchema = z.strictObject({
  year,
  premiumBasis: z
    .literal('premiumField')
    .describe(
      "Region, tax family and premiums are derived from the household and the plan's premium " +
        'before Medicare on every run.',
    ),
  ...returnFacts,
});

/** The facts from which the premium tax credit of one coverage year is calculated. */
export const acaYearContractSchema = variants('premiumBasis', [
  acaStatedYearContractSchema,
  acaPremiumFieldYearContractSchema,
]);

export type AcaCharacterizedAmount = z.output<typeof acaCharacterizedAmountSchema>;
export type AcaYearContractAssertions = z.output<typeof acaYearContractAssertionsSchema>;
export type AcaStatedYearContract = z.output<typeof acaStatedYearContractSchema>;
export type AcaPremiumFieldYearContract = z.output<typeof acaPremiumFieldYearContractSchema>;
/**
 * To tell the forms apart, compare `premiumBasis` with `premiumField`. A comparison with `stated`
 * would miss the stated contracts that leave the member out.
 */
export type AcaYearContract = z.output<typeof acaYearContractSchema>;

/**
 * The schema of a fact that must not apply if the credit is to be priced. `fact` continues the
 * sentence after the quoted answer, so it starts in lower case and brings its own full stop. The
 * schemas above call this while the module loads, which works because function declarations are
 * hoisted; a `const` here would throw.
 */
function ruledOut(fact: string) {
  return z.enum(['notApplicable', 'unsupported']).describe(`"notApplicable": ${fact}`);
}

/**
 * Reports every breach it finds instead of stopping at the first. The family is read completely
 * before the covered members, because their check needs the full set of family ids.
 */
function checkMembers({ taxFamilyMembers, coveredMembers }: AcaMembers, addIssue: AddIssue): void {
  const taxFamilyIds = new Set<string>();
  for (const [index, { personId }] of taxFamilyMembers.entries()) {
    // Tested before the id is added, so the first row with an id passes and each later one is
    // reported: three rows with the same id give issues at index 1 and 2.
    if (taxFamilyIds.has(personId)) {
      const path = ['taxFamilyMembers', index, 'personId'];
      addIssue(path, 'tax-family member ids must be unique');
    }
    taxFamilyIds.add(personId);
  }
  // No primary and two primaries both fail. The issue is put on the list, since no single row is
  // at fault.
  if (taxFamilyMembers.filter(({ relationship }) => relationship === 'primary').length !== 1) {
    addIssue(['taxFamilyMembers'], 'an ACA tax family requires exactly one primary');
  }
  const coveredIds = new Set<string>();
  for (const [index, { personId }] of coveredMembers.entries()) {
    const path = ['coveredMembers', index, 'personId'];
    if (coveredIds.has(personId)) addIssue(path, 'covered member ids must be unique');
    // Independent of the check for duplicates, so one row can get both issues. With the family
    // `alex` and the covered ids `kim`, `alex`, `kim`, index 0 gets this one and index 2 gets
    // both.
    if (!taxFamilyIds.has(personId)) {
      addIssue(path, 'a covered member must belong to the ACA tax family');
    }
    coveredIds.add(personId);
  }
}

/**
 * The part of a stated contract that `checkMembers` reads. It is built from the row schemas and
 * not from `AcaStatedYearContract`, because that type comes from the schema to which
 * `checkMembers` itself is passed.
 */
interface AcaMembers {
  readonly taxFamilyMembers: readonly z.output<typeof taxFamilyMemberSchema>[];
  readonly coveredMembers: readonly z.output<typeof coveredMemberSchema>[];
}
