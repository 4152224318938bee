/*
 * Looks in a joint filer's projection for the first year with one person left alive, and offers
 * Roth conversions in the years before it. `findSurvivorYears` checks the conditions, then takes
 * the first survivor year filed as single and has `bracketJump` compute the tax on that year's
 * income under both filing statuses. `filingStory` and `surchargeNote` add sentences drawn from
 * the same projected years. No new projection is run: the card only carries a patch that reaches
 * from the start year to the last joint year.
 */
import { wholeDollars } from '../../foundation/wholeDollars.ts';
import { formatYearList } from '../../foundation/yearLists.ts';
import { selectedLogicalBalanceAccounts } from '../../model/accountIdentity.ts';
import { dobYear } from '../../model/household.ts';
import type { Plan } from '../../model/planSchema.ts';
import { plansConversions } from '../../model/strategies.ts';
import { componentScale, flatInflationPath } from '../../params/indexing.ts';
import { packForYear } from '../../params/packForYear.ts';
import type { YearResult } from '../../projection/yearResult.ts';
import { computeFederalTax } from '../../tax/federalIncomeTax.ts';
import type { DetectorContext } from '../card.ts';
import { type Finding, previewableDetector } from '../detector.ts';
import { bracketFillPatch } from './bracketFillPatch.ts';

/**
 * Compared with the total at the end of the first projected year; exactly 50,000 is enough.
 */
const MIN_TRADITIONAL_DOLLARS = 50_000;
/**
 * In today's dollars. A jump up to this amount does not suppress the card, but a general sentence
 * replaces the figure and the evidence entry is left out.
 */
const MIN_BRACKET_JUMP_DOLLARS = 100;

/** Shows a couple, while it can still act, that a survivor pays more tax on the same income. */
export const widowsPenalty = previewableDetector({
  id: 'widows-penalty-roth',
  category: 'social-security',
  version: 1,
  name: 'Widows penalty',
  find: findSurvivorYears,
});

function findSurvivorYears({ plan, projection }: DetectorContext): Finding | null {
  const { years } = projection.result;
  const { startYear, deflate } = projection;
  const [first] = years;
  if (plan.household.filingStatus !== 'marriedFilingJointly') return null;
  if (plansConversions(plan.strategies) || first === undefined) return null;
  const traditional = traditionalBalance(plan, first);
  // A year with nobody alive does not match, so if both die in the same year there is no survivor
  // and no card.
  const alone = years.find(({ people }) => people.filter(({ alive }) => alive).length === 1);
  if (traditional < MIN_TRADITIONAL_DOLLARS || alone === undefined) return null;
  const survivorYear = alone.year;
  const lastJointYear = survivorYear - 1;
  // If one person is already alone in the first projected year, no joint year is left in which to
  // convert.
  if (lastJointYear < startYear) return null;

  // This can be later than the first survivor year, or missing, since a qualifying surviving
  // spouse still uses the joint tables. With a survivor from 2050 who files as single from 2052,
  // the jump is measured in 2052.
  const single = years.find(
    ({ year, filingStatus }) => year >= survivorYear && filingStatus === 'single',
  );
  // The tax difference is in dollars of its own year, so it is deflated before it is rounded and
  // held against the threshold.
  const jump = single ? Math.round(deflate(single.year, bracketJump(plan, single))) : 0;
  const isJumpWorthTelling = single !== undefined && jump > MIN_BRACKET_JUMP_DOLLARS;
  const cost = isJumpWorthTelling
    ? `On the survivor's projected income in ${single.year}, single brackets and the smaller deduction cost about ${wholeDollars(jump)} more (today's $) than the same income filed jointly.`
    : 'Single filing cuts tax bracket ceilings in half, raising their tax rate.';
  return {
    title: "The 'widow's penalty' tax cliff is in this projection",
    rationale: `When one spouse passes away (projected in ${lastJointYear}), ${filingStory(alone, single)}. ${cost} Converting traditional assets to Roth before ${survivorYear} would use joint brackets. Preview that window as a scenario.${surchargeNote(plan, years, survivorYear)}`,
    impact: {
      qualitative:
        "Previews conversions during joint-filing years, priced against the survivor's higher single-filing brackets.",
    },
    confidence: 'high',
    severity: 'attention',
    evidence: [
      {
        label: 'Traditional account balance',
        value: `${wholeDollars(traditional)} at the end of ${startYear}`,
        year: startYear,
      },
      { label: 'Last joint-filing year', value: String(lastJointYear), year: lastJointYear },
      { label: 'First survivor year', value: String(survivorYear), year: survivorYear },
      ...(isJumpWorthTelling
        ? [
            {
              label: 'Estimated survivor bracket jump',
              value: wholeDollars(jump),
              year: single.year,
            },
          ]
        : []),
    ],
    learnSlug: 'widows-penalty-and-survivor-brackets',
    plannerRoute: 'strategy',
    action: {
      kind: 'preview-scenario',
      scenarioName: 'Pre-emptive conversions (MFJ)',
      patch: bracketFillPatch(plan, startYear, lastJointYear),
    },
  };
}

function traditionalBalance({ accounts }: Plan, { balances }: YearResult): number {
  return selectedLogicalBalanceAccounts(accounts)
    .filter(({ type }) => type === 'traditional')
    .reduce((sum, { id }) => sum + (balances[id] ?? 0), 0);
}

/** How much more tax the survivor pays on an income than the couple would. */
function bracketJump({ household, assumptions }: Plan, { year, magi, people }: YearResult): number {
  const inflation = flatInflationPath(assumptions.inflationPct / 100);
  // The whole MAGI is taken as ordinary income in both computations. Only the filing status and
  // the number of people aged 65 or more differ, so the result is an estimate of the status's
  // effect and not the survivor's projected tax.
  const income = {
    year,
    ordinaryIncome: magi,
    capitalGains: 0,
    ssBenefits: 0,
    inflationScale: componentScale(packForYear(year), 'irsIncomeTax', year, inflation),
  };
  const single = computeFederalTax({
    ...income,
    filingStatus: 'single',
    peopleAged65Plus: people.filter(({ alive, ageAttained }) => alive && ageAttained >= 65).length,
  });
  // The couple is imagined as still complete: its ages come from the birth years of everyone in
  // the household, including the late spouse. For birth years 1960 and 1963, two people count in
  // 2050 here, but only the living one above.
  const joint = computeFederalTax({
    ...income,
    filingStatus: 'marriedFilingJointly',
    peopleAged65Plus: household.people.filter(({ dob }) => year - dobYear(dob) >= 65).length,
  });
  return Math.max(0, single.totalTax - joint.totalTax);
}

function filingStory(alone: YearResult, single: YearResult | undefined): string {
  if (alone.filingStatus !== 'qualifyingSurvivingSpouse') {
    return `the survivor files as Single from ${alone.year}`;
  }
  const joint = 'the survivor files as qualifying surviving spouse (joint tables)';
  // Without a single-filing year in the projection there is no year to name, so the text gives
  // only the general limit.
  return single
    ? `${joint} through ${single.year - 1}, then as Single from ${single.year}`
    : `${joint} for up to two years, then as Single`;
}

/**
 * Tells in which of the survivor's first two years the couple's former income causes a surcharge on
 * Medicare premiums.
 */
function surchargeNote(
  { expenses }: Plan,
  years: readonly YearResult[],
  survivorYear: number,
): string {
  if (expenses.healthcare.ssa44?.survivorYears) return '';
  // Medicare sets the surcharge by income from two years earlier. For a survivor from 2050, the
  // premiums of 2050 and 2051 rest on 2048 and 2049, which were still joint years.
  const charged = years.filter(
    ({ year, irmaaTier }) => year >= survivorYear && year <= survivorYear + 1 && irmaaTier > 0,
  );
  if (charged.length === 0) return '';
  return ` The survivor's Medicare premiums also land in an IRMAA surcharge tier in ${formatYearList(charged.map(({ year }) => year))}: Form SSA-44 can re-price those years on the survivor's own income (model it under Spending → Healthcare).`;
}
