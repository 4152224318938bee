/*
 * Turns a plan into a list of caveats, which is empty when none applies. People with a Social
 * Security stream drive both kinds of caveat. The last year in which the earnings test reaches
 * them decides whether other income needs a note, and each former-spouse record on their streams
 * gives at most one note on remarriage. The note on other income comes first, then the remarriage
 * notes in household order.
 */
import type { FormerSpouse } from '#engine/model/incomes.ts';
import type { Plan } from '#engine/model/planSchema.ts';
import { possessiveOf, UNNAMED_PERSON } from '#engine/model/possessiveOf.ts';
import { REMARRIAGE_SURVIVOR_PRESERVE_AGE } from '#engine/socialSecurity/maritalBenefits.ts';
import { socialSecurityStreamFor } from '#engine/socialSecurity/openClaims.ts';
import { lastEarningsTestYear } from './personAges.ts';

/** Says what a ranking of benefits alone leaves out or has to assume for this plan. */
export function benefitsOnlyPlanLimits(
  plan: Plan,
  personName: (personId: string) => string,
  startYear: number,
): string[] {
  const { people } = plan.household;
  const drawing = people.flatMap((person) => {
    const stream = socialSecurityStreamFor(plan, person.id);
    return stream ? [{ person, stream }] : [];
  });
  // Starting from the year before the plan keeps the result finite when nobody has a stream, and
  // makes the check below fail. With a start in 2026 and last tested years of 2024 and 2028 this
  // is 2028; with 2024 alone it is 2025.
  const lastTestedYear = Math.max(
    startYear - 1,
    ...drawing.map(({ person }) => lastEarningsTestYear(person)),
  );
  // Looks for an overlap of years. If the test applies through 2028, an income that starts in 2028
  // counts and one that starts in 2029 doesn't. A missing start or end is read as the plan's first
  // year, which is enough to pass its half of the check.
  const hasOtherWork =
    lastTestedYear >= startYear &&
    plan.incomes.some(
      (income) =>
        income.type === 'recurring' &&
        (income.startYear ?? startYear) <= lastTestedYear &&
        (income.endYear ?? startYear) >= startYear,
    );
  return [
    ...(hasOtherWork ? [OTHER_INCOME_LIMIT] : []),
    ...drawing.flatMap(({ person, stream }) =>
      (stream.formerSpouses ?? []).flatMap(
        (record) => remarriageLimit(record, personName(person.id), people.length > 1) ?? [],
      ),
    ),
  ];
}

const OTHER_INCOME_LIMIT =
  "Income entered as other income, such as part-time work, doesn't count as earnings for the earnings test here or in the projection: only wages do.";

function remarriageLimit(
  { relationship, remarriedAtAge }: FormerSpouse,
  name: string,
  isMarried: boolean,
): string | null {
  if (relationship === 'divorced') return null;
  const isYou = name === UNNAMED_PERSON;
  const subject = isYou ? 'You' : name;
  // A blank age must be handled before the comparison below, where null would count as 0 and pass
  // for a remarriage before 60.
  if (remarriedAtAge === null) {
    return isMarried
      ? `${possessiveOf(name, 'Your')} remarriage age is blank on a former spouse's record, so the survivor benefit on it is counted while ${isYou ? 'you are' : `${name} is`} married. The law pays it during a marriage only when that marriage began at 60 or later.`
      : null;
  }
  // The sentences spell out 60 themselves, so they don't follow a change of this constant.
  if (remarriedAtAge >= REMARRIAGE_SURVIVOR_PRESERVE_AGE) return null;
  return isMarried
    ? `${subject} remarried before 60, which is read as the current marriage: the survivor benefit on the former spouse's record is counted only from the January after the current spouse's death, reduced for ${possessiveOf(name)} age in that January.`
    : `${subject} remarried before 60. The plan can't say when that later marriage ended, so it's taken to have ended before ${possessiveOf(name)} claim, and the survivor benefit on the former spouse's record is reduced for ${possessiveOf(name)} age at the claim. If it ended later, the benefit would start later and be reduced for the age then.`;
}
