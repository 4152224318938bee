/*
 * Holds the words that reports print for the codes of an inherited account: its rules, what a year
 * requires and what stays open. Regimes and requirement kinds are looked up in records keyed by
 * the engine's types, so a new code without a label does not compile. Limitations and disclosures
 * are looked up by plain string, with a fallback for codes that have no text. `evidenceNotes`
 * gathers the notes of one year, for use as a list or joined into one text.
 */
import type { InheritedAccountEvidence } from '#engine/ira/inherited/inheritedAccountYear.ts';
import type { RegimeDisclosure } from '#engine/ira/inherited/inheritedRegimeMatrix.ts';
import type { RequirementLimitation } from '#engine/ira/inherited/inheritedRequirement.ts';

type Regime = InheritedAccountEvidence['regime'];
type RequirementKind = InheritedAccountEvidence['requirementKind'];

export function inheritedRegimeLabel(regime: Regime): string {
  return REGIME_LABELS[regime];
}

/**
 * The labels have no full stop, because a schedule can append the election year: "Spouse treats
 * account as own (from 2028)".
 */
const REGIME_LABELS: Readonly<Record<Regime, string>> = {
  'ten-year-with-annual-rmds': '10-year rule with annual distributions',
  'ten-year-no-annual': '10-year rule without annual distributions',
  'roth-ten-year-no-annual': '10-year rule for an inherited Roth account',
  'edb-life-expectancy': "Distributions over the beneficiary's life expectancy",
  'roth-edb-life-expectancy': "Roth distributions over the beneficiary's life expectancy",
  'edb-ten-year-elected': '10-year rule, chosen by the beneficiary',
  'spouse-remain-beneficiary': 'Spouse stays beneficiary',
  'spouse-ten-year-elected': '10-year rule, chosen by the spouse',
  'spouse-treat-as-own-transition': 'Spouse treats account as own',
  'non-designated-five-year': '5-year rule',
  'legacy-planning-approximation': 'Planning estimate',
  'needs-review': 'Facts that need review',
  unsupported: 'Facts that are not modeled',
};

export function inheritedRequirementKindLabel(kind: RequirementKind): string {
  return KIND_LABELS[kind];
}

/**
 * `inheritedRequirementKindLabelForYear` finds more exact words for some years of kind 'none',
 * such as those in which a spouse may wait, and uses these labels for the rest.
 */
const KIND_LABELS: Readonly<Record<RequirementKind, string>> = {
  none: 'No amount required',
  'year-of-death-rmd': "Owner's distribution for the year of death",
  'annual-rmd': 'Annual distribution',
  'final-sweep': 'Everything that is left',
  legacy: 'Planning estimate',
};

/** Says what the schedule shows for an account whose facts the model does not cover. */
export const standInSentence = (isLegacyApproximation: boolean): string =>
  isLegacyApproximation
    ? 'The schedule below uses the simpler planning estimate.'
    : 'The schedule below requires no amounts, though the law may.';

/**
 * Only `disclosures` has to be given. An empty list with nothing else yields no notes.
 */
type NotedEvidence = Pick<InheritedAccountEvidence, 'disclosures' | 'limitation' | 'noticeWaived'>;

/** The notes on one year of a schedule. */
export function evidenceNotes({
  limitation,
  noticeWaived = false,
  disclosures,
}: NotedEvidence): readonly string[] {
  // The limitation comes first, then the waived notice, then the disclosures in their given order.
  // Repeats are kept here; a schedule puts the notes of its years into a set, where equal texts
  // merge.
  return [
    ...(limitation === undefined ? [] : [noteForLimitation(limitation)]),
    ...(noticeWaived ? [NOTICE_WAIVED_NOTE] : []),
    ...disclosures.map(noteForDisclosure),
  ];
}

/** The notes on one year as a single text, for a table cell. */
export function inheritedEvidenceNote(evidence: NotedEvidence): string {
  return evidenceNotes(evidence).join(' ');
}

/**
 * A limitation without an entry gets the note on the deadline, so one that has nothing to do with
 * a deadline needs its own text.
 */
function noteForLimitation(code: string): string {
  return LIMITATION_NOTES[code] ?? DEADLINE_NOTE;
}

/**
 * The limitations that must have a text of their own: those of the engine's union and two more.
 */
type Limitation =
  | RequirementLimitation
  | 'pre-horizon-year-of-death-rmd-unresolved'
  | 'non-designated-schedule-not-established';

/**
 * The declared type allows a lookup by any string, while `satisfies` still makes the compiler
 * demand a text for each `Limitation`.
 */
const LIMITATION_NOTES: Readonly<Record<string, string>> = {
  'pre-2022-tables-not-carried':
    'Distributions of before 2022 used older life-expectancy tables, which are not modeled.',
  'joint-life-gap-unresolved-at-year-precision':
    'Whether the joint-life table applies depends on exact birth dates, which the plan does not use.',
  'treat-as-own-election-year-not-carried':
    'The year in which the spouse takes the account over is not recorded, so the change is not modeled.',
  'pre-horizon-year-of-death-rmd-unresolved':
    "The plan does not say whether the owner's distribution for the year of death was taken.",
  'non-designated-schedule-not-established':
    'The facts recorded do not establish a schedule for this account.',
} satisfies Record<Limitation, string>;

/** Used whenever a `completedDeadlineObservation` could not be assessed, whatever the reason. */
const DEADLINE_NOTE = 'What is recorded about the final deadline could not be confirmed.';

const NOTICE_WAIVED_NOTE = "IRS notices waived this year's annual distribution.";

/**
 * A code without a text comes back unchanged, so it shows up in the report instead of vanishing.
 * The label of a year after the beneficiary's death is taken from here as well, so label and note
 * read the same.
 */
export function noteForDisclosure(code: string): string {
  return DISCLOSURE_NOTE_LABELS[code] ?? code;
}

/**
 * Each text is a full sentence with its full stop, because `inheritedEvidenceNote` puts nothing
 * but a space between them.
 */
const DISCLOSURE_NOTE_LABELS: Readonly<Record<string, string>> = {
  'successor-clock-out-of-scope':
    "What a successor must withdraw after the beneficiary's death is not modeled.",
  'deemed-election-risk':
    'A spouse who skips a required distribution can count as having taken the account over.',
  'ira-agreement-election':
    "Whether the 10-year rule may be chosen depends on the IRA's own agreement.",
  'prop-reg-spouse-as-employee':
    'Proposed regulations would let the spouse be treated as the owner; they are not final.',
  'edb-category-year-precision-unverified':
    'Whether the beneficiary is at most 10 years younger than the owner depends on exact birth dates.',
  'roth-taxability-needs-review':
    "The year of the owner's first Roth contribution is not recorded, so earnings that come out may be taxed.",
  'treat-as-own-timing-gate-unverified':
    'Whether the spouse may still take the account over depends on dates that are not recorded.',
  'completed-deadline-observation-no-cash-replay':
    'This year was reconciled by hand, so the projection moves no money for it.',
} satisfies Record<RegimeDisclosure | 'completed-deadline-observation-no-cash-replay', string>;

/**
 * Belongs to a schedule and not to a single year, hence "in part of this schedule". With a first
 * contribution in 2024 and a schedule from 2027, it is about 2027 and 2028.
 */
export const ROTH_FIVE_YEAR_INCOMPLETE_NOTE =
  "The owner's first Roth contribution is less than five tax years back in part of this schedule: earnings that come out in those years can be taxed.";
