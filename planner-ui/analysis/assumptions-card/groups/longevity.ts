/*
 * Describes the filing status, the states and each person's retirement and planning age. The main
 * work is to say what a planning age rests on: a manual entry, a survival percentile or a
 * questionnaire. For the last two, the life table edition is looked up and, where known, linked to
 * its published source.
 */
import { knownLifeTableEdition } from '#engine/longevity/lifeTableEdition.ts';
import type { LifeTableEdition, Person, Plan } from '#engine/model/plan.ts';
import { PARAMETER_PROVENANCE } from '#engine/params/provenance.ts';
import { SINGLE_WITH_PARTNER_NOTE } from '../../../explain/householdTexts.ts';
import { type AssumptionGroup, type AssumptionRow, pct } from '../assumptionRows.ts';

/** The planning age that follows from the answers to a questionnaire stored on this device. */
interface SavedQuestionnaireAge {
  /**
   * `longevityOrigin` compares this with the age in the plan, to tell whether the stored answers
   * still explain it.
   */
  readonly planningAge: number;
  readonly tableEdition?: LifeTableEdition;
}

/** In the order of the household's people. Null for a person without a usable result. */
export type SavedQuestionnaireAges = readonly (SavedQuestionnaireAge | null)[];

/**
 * `savedAges` must follow the order of `people`. It may be shorter, since a missing entry becomes
 * null.
 */
export function longevityGroup(
  { household }: Plan,
  savedAges: SavedQuestionnaireAges,
): AssumptionGroup {
  const { filingStatus, people } = household;
  // The note is for a household of two people that files as Single. Its key is absent otherwise,
  // which `groupLines` relies on to omit the line.
  const hasPartnerUnfiled = filingStatus === 'single' && people.length === 2;
  return {
    id: 'longevity',
    label: 'Household & longevity',
    ...(hasPartnerUnfiled && {
      note: `Two people on a Single-filing plan: ${SINGLE_WITH_PARTNER_NOTE}`,
    }),
    rows: [
      filingRow(household),
      ...people.map((person, index) => personRow(person, index, savedAges[index] ?? null)),
    ],
  };
}

function filingRow({ filingStatus, state, stateMoves }: Plan['household']): AssumptionRow {
  const status = filingStatus === 'marriedFilingJointly' ? 'Married filing jointly' : 'Single';
  // With no moves this is an empty string, and the `&&` in the value then yields that empty
  // string, so no parentheses appear.
  const moves = stateMoves.map((move) => `${move.state} in ${move.fromYear}`).join(', ');
  return {
    id: 'filing',
    label: 'Filing status & state',
    value: `${status} · ${state}${moves && ` (moves: ${moves})`}`,
    provenance: 'user-set',
  };
}

function personRow(
  { name, retirementAge, longevity }: Person,
  index: number,
  savedAge: SavedQuestionnaireAge | null,
): AssumptionRow {
  // The origin text brings its own leading space, because it is appended directly to the age.
  const { text, sourceId } = longevityOrigin(longevity, savedAge);
  const retires = retirementAge === null ? '' : `retires at ${retirementAge}, `;
  return {
    id: `person-${index}`,
    label: `${name}: retirement & planning age`,
    value: `${retires}plan runs to age ${longevity.planningAge}${text}`,
    provenance: longevity.source === 'manual' ? 'user-set' : 'published-source',
    ...(sourceId !== undefined && { sourceId }),
  };
}

/** Where a planning age comes from, as text that follows the age. */
interface Origin {
  readonly text: string;
  readonly sourceId?: string | undefined;
}

/**
 * A percentile names its own table edition, but a questionnaire age in the plan does not, so that
 * edition has to come from the stored result. The sources other than these two add no text.
 */
export function longevityOrigin(
  { source, planningAge, percentile }: Person['longevity'],
  savedAge: SavedQuestionnaireAge | null,
): Origin {
  if (source === 'percentile' && percentile) {
    const { text, sourceId } = editionOrigin(percentile.tableEdition);
    const joint = percentile.joint ? ', joint' : '';
    return { text: ` (${pct(percentile.pct)} survival percentile${joint}, ${text})`, sourceId };
  }
  if (source !== 'model') return { text: '' };
  const estimate = 'life-expectancy questionnaire estimate';
  // The stored questionnaire is missing or gives another age, so it is unknown which life table
  // this age is based on.
  if (savedAge?.planningAge !== planningAge) {
    // A null `savedAge` ends up here too, since undefined differs from the planning age. After
    // this return, `savedAge` is known to exist.
    return { text: ` (${estimate}, table edition not recorded)` };
  }
  const { text, sourceId } = editionOrigin(savedAge.tableEdition);
  return { text: ` (${estimate}, ${text})`, sourceId };
}

/**
 * An unrecognized edition gets a general text and no source id. For a known one, the source is
 * found by its address, and the id stays undefined if no listed source has it.
 */
export function editionOrigin(stored: LifeTableEdition | undefined): Origin {
  const known = knownLifeTableEdition(stored);
  if (!known) return { text: 'SSA period life table, table edition not recognized' };
  const { periodYear, trusteesReportYear } = known.edition;
  return {
    text: `SSA ${periodYear} period life table, ${trusteesReportYear} Trustees Report`,
    sourceId: PARAMETER_PROVENANCE.find(({ url }) => url === known.url)?.id,
  };
}
