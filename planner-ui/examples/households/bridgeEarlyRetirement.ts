/*
 * Supplies a household that stops work at 45 and lives on a traditional IRA through a fixed series
 * of payments. The exported entry carries the texts and the builder; calling build produces the
 * plan through buildExamplePlan. Several ages in the data depend on one another, so a change to
 * the retirement age has to be carried through the wages, the payment series and the texts.
 */
import type { Plan } from '#engine/model/plan.ts';
import { buildExamplePlan, exampleEntityId } from '../createExamplePlan.ts';
import type { ExampleEntry } from '../exampleEntry.ts';

const exampleId = 'bridge-early-retirement';
const id = (suffix: string) => exampleEntityId(exampleId, suffix);
/**
 * Shared by the person, both IRAs, the wages and Social Security; the brokerage account has a null
 * owner instead.
 */
const jordan = id('p1');

export const bridgeEarlyRetirement: ExampleEntry = {
  id: exampleId,
  title: 'Living on an IRA before 59½',
  teaches:
    'Jordan has stopped working at 45, and most of the savings are in a traditional IRA. ' +
    'Withdrawals before 59½ usually cost a 10% penalty. A fixed series of yearly payments avoids ' +
    'it; the tax rules call them substantially equal periodic payments (SEPP).',
  learnSlug: 'example-bridge-early-retirement',
  lookFor: 'Compare the yearly payments from the IRA with what Jordan spends each year until 59½.',
  build: buildBridgeEarlyRetirement,
};

/**
 * Three ages meet here: wages end at 44, retirement is at 45 and the payment series starts at 45,
 * so pay stops just as the payments begin. Under the tax rules such a series must last five years
 * or until 59½, whichever is longer; from 45 that is about fourteen and a half years. The
 * brokerage account holds 50,000 of untaxed gain, 250,000 less its cost basis of 200,000. Social
 * Security only begins at 67, which is full retirement age for someone born in 1981, so 2,900 a
 * month is neither reduced nor raised for the claiming age.
 */
function buildBridgeEarlyRetirement(): Plan {
  return buildExamplePlan({
    exampleId,
    name: 'Bridge to 59½ (SEPP)',
    household: {
      filingStatus: 'single',
      hasQualifyingDependent: false,
      state: 'CA',
      stateMoves: [],
      capitalLossCarryforward: 0,
      people: [
        {
          id: jordan,
          name: 'Jordan',
          dob: '1981-01-01',
          sex: 'average',
          retirementAge: 45,
          longevity: { planningAge: 90, source: 'manual' },
        },
      ],
    },
    accounts: [
      {
        id: id('traditional-401k'),
        name: 'Traditional IRA (SEPP)',
        ownerPersonId: jordan,
        annualReturnPct: 7.5,
        type: 'traditional',
        kind: 'ira',
        balance: 1_200_000,
        annualContribution: 0,
        sepp: { startAge: 45, method: 'amortization' },
      },
      {
        id: id('roth-ira'),
        name: 'Roth IRA',
        ownerPersonId: jordan,
        annualReturnPct: 7.5,
        type: 'roth',
        kind: 'ira',
        balance: 125_000,
        annualContribution: 0,
      },
      {
        id: id('taxable-brokerage'),
        name: 'Taxable Brokerage',
        ownerPersonId: null,
        annualReturnPct: 7,
        type: 'taxable',
        balance: 250_000,
        costBasis: 200_000,
        annualContribution: 0,
      },
    ],
    incomes: [
      {
        type: 'wages',
        id: id('wages'),
        personId: jordan,
        annualGross: 140_000,
        endAge: 44,
        realGrowthPct: 4,
      },
      {
        type: 'socialSecurity',
        id: id('ss'),
        personId: jordan,
        piaMonthly: 2_900,
        earnings: null,
        claimAge: { years: 67, months: 0 },
      },
    ],
    expenses: {
      baseAnnual: 50_000,
      phases: [],
      oneTimeGoals: [],
      healthcare: {
        pre65MonthlyPremiumPerPerson: 600,
        applyAcaCredit: true,
        medicareExtrasMonthlyPerPerson: 200,
      },
    },
    assumptions: { recentAnnualMagi: 60_000 },
  });
}
