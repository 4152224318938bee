/*
 * A single plan holds two inherited traditional IRAs that differ mainly in how much is known about
 * the beneficiary. Both take the year of death from one constant, and both belong to the same
 * person. The entry's build member creates the plan through buildExamplePlan when it is called.
 */
import type { Plan } from '#engine/model/plan.ts';
import { EXAMPLE_FIXED_YEAR } from '#engine/projection/projectionStartYear.ts';
import { buildExamplePlan, exampleEntityId } from '../createExamplePlan.ts';
import { EXAMPLE_FIXED_NOW_ISO } from '../exampleClock.ts';
import type { ExampleEntry } from '../exampleEntry.ts';

const exampleId = 'inherited-ira-beneficiary';
const id = (suffix: string) => exampleEntityId(exampleId, suffix);
const robin = id('spouse');

/**
 * The year is counted back from the fixed example year, so both accounts keep saying "two years
 * ago" if that year is moved. The birth years further down are plain numbers and would not move
 * with it.
 */
const OWNER_DEATH_YEAR = EXAMPLE_FIXED_YEAR - 2;

export const inheritedIraBeneficiary: ExampleEntry = {
  id: exampleId,
  title: 'Two inherited IRAs',
  teaches:
    'Robin is 79 and has inherited two IRAs from a spouse who died two years ago. The law says ' +
    'how much must be withdrawn from such an account each year. For one of them the plan knows ' +
    'all the facts that this depends on; for the other it has to estimate.',
  learnSlug: 'example-inherited-ira-beneficiary',
  lookFor:
    'Compare the withdrawals from the two accounts, then add the missing facts to the second ' +
    'one.',
  build: buildInheritedIraBeneficiary,
};

function buildInheritedIraBeneficiary(): Plan {
  // The first IRA has a beneficiary record and the second leaves it out; that gap is the point of
  // the example, so do not fill it in. The beneficiary's birth year, 1947, must agree with Robin's
  // date of birth. The slice keeps the first ten characters of the ISO timestamp, which are the
  // date without the time. No income is listed, and cash of 80,000 barely covers one year's budget
  // of 72,000, so spending soon depends on the IRAs.
  return buildExamplePlan({
    exampleId,
    failureLabel: 'inherited IRA beneficiary',
    name: 'Inherited IRA beneficiary schedules',
    household: {
      filingStatus: 'single',
      hasQualifyingDependent: false,
      state: 'FL',
      stateMoves: [],
      capitalLossCarryforward: 0,
      people: [
        {
          id: robin,
          name: 'Robin',
          dob: '1947-06-15',
          sex: 'female',
          retirementAge: 65,
          longevity: { planningAge: 95, source: 'manual' },
        },
      ],
    },
    accounts: [
      {
        id: id('cash'),
        name: 'Cash',
        ownerPersonId: null,
        annualReturnPct: 2,
        type: 'cash',
        balance: 80_000,
        annualContribution: 0,
      },
      {
        id: id('classified-spouse-ira'),
        name: 'Inherited IRA, classified spouse schedule',
        ownerPersonId: robin,
        annualReturnPct: null,
        type: 'traditional',
        kind: 'ira',
        balance: 300_000,
        annualContribution: 0,
        inherited: {
          ownerDeathYear: OWNER_DEATH_YEAR,
          decedentHadStartedRmds: true,
          beneficiary: {
            beneficiaryClass: 'designated-individual',
            edbCategory: 'surviving-spouse',
            beneficiaryBirthYear: 1947,
            soleBeneficiary: true,
            election: 'remain-beneficiary',
            ownerBirthYear: 1945,
            ownerYearOfDeathRmdSatisfied: true,
            provenance: { source: 'example household', asOf: EXAMPLE_FIXED_NOW_ISO.slice(0, 10) },
          },
        },
      },
      {
        id: id('legacy-ira'),
        name: 'Inherited IRA, planning estimate',
        ownerPersonId: robin,
        annualReturnPct: null,
        type: 'traditional',
        kind: 'ira',
        balance: 150_000,
        annualContribution: 0,
        inherited: { ownerDeathYear: OWNER_DEATH_YEAR, decedentHadStartedRmds: true },
      },
    ],
    expenses: {
      baseAnnual: 72_000,
      phases: [],
      oneTimeGoals: [],
      healthcare: {
        pre65MonthlyPremiumPerPerson: 0,
        applyAcaCredit: false,
        medicareExtrasMonthlyPerPerson: 200,
      },
    },
    assumptions: { healthcareExtraInflationPct: 3, defaultReturnPct: 4.5, heirTaxRatePct: 22 },
  });
}
