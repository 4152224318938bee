/*
 * Judges a year's linked conversions and withdrawals after the fact: it moves no money, but
 * compares the amounts it is given. The schedule comes first, because the order of the conversions
 * decides how their common tax is divided. The funding is evaluated next, and each group is then
 * joined with its movement, positions and funding evidence. The year counts as executed only if
 * every group moved whole, in a valid order and with its tax paid to the cent. Otherwise the whole
 * year is refused, though the details of each group are still returned.
 */
import type { UsdCents } from '../../model/fieldKinds.ts';
import type { RetirementActionRequest } from '../../model/retirementActions.ts';
import { type MergedSchedule, mergedRetirementActionSchedule } from '../schedule/schedule.ts';
import {
  buildConversionTaxFundingAnnualGroupEvidence,
  type ConversionFundingTaxUnitEvidence,
  type ConversionTaxFundingEvidence,
  type FundedConversion,
} from './conversionTaxFunding.ts';
import type { LiabilityRun } from './liabilityRun.ts';
import { isReleasedGroup, type LinkedWithdrawalGroup } from './linkedGroups.ts';

interface MovedLeg {
  readonly authoredAmount: UsdCents;
  readonly executedAmount: UsdCents;
}

/** What a linked conversion and its withdrawal asked for and moved. */
export interface GroupMovement {
  readonly conversion: MovedLeg;
  readonly withdrawal: MovedLeg;
  /** The taxable part of the conversion; null where it is not established. */
  readonly allocationWeight: UsdCents | null;
}

/**
 * Evaluated means that each conversion's share of the tax could be worked out, not that it was
 * paid: members may still be mismatched.
 */
type GroupFundingEvaluation =
  | {
      readonly status: 'annualGroupEvaluated';
      readonly members: readonly ConversionTaxFundingEvidence[];
    }
  | {
      readonly status: 'annualGroupRefused';
      readonly reason:
        | 'taxUnitUnavailable'
        | 'annualLiabilityUnavailable'
        | 'liabilityRunIdentityCollided'
        | 'allocationWeightUnavailable'
        | 'annualGroupUnbuildable';
      readonly issues: readonly string[];
    };

type Position = MergedSchedule['positions'][number];

export interface ExecutedGroup extends LinkedWithdrawalGroup {
  /**
   * A partial move is `none` too. If the conversion moved 500 of 500 and the withdrawal 40 of 100,
   * this says `none`, and the executed amounts below show the difference.
   */
  readonly movement: 'bothLegs' | 'none';
  /** If the group may move, whether both actions moved whole. Otherwise, whether neither moved. */
  readonly movementCoherent: boolean;
  readonly conversionExecutedAmount: UsdCents;
  readonly withdrawalExecutedAmount: UsdCents;
  readonly conversionAuthoredAmount: UsdCents;
  readonly withdrawalAuthoredAmount: UsdCents;
  /**
   * Null if none of the year's requests has the action's id.
   */
  readonly conversionPosition: Position | null;
  readonly withdrawalPosition: Position | null;
  readonly orderingComplete: boolean;
  readonly fundingEvidence: ConversionTaxFundingEvidence | null;
  /**
   * The withdrawal that would pay exactly the conversion's tax. Null if it was not determined. In a
   * trial run, it is only assumed.
   */
  readonly requiredFundingAmount: UsdCents | null;
}

export interface LinkedGroupExecution {
  readonly status: 'executed' | 'refused';
  readonly movement: 'bothLegs' | 'none';
  readonly taxYear: number;
  readonly ordering: MergedSchedule;
  readonly groups: readonly ExecutedGroup[];
  readonly funding: GroupFundingEvaluation;
}

export interface LinkedGroupYear {
  readonly taxYear: number;
  /**
   * May contain unrelated and repeated actions, which are filtered out before scheduling.
   */
  readonly requests: readonly RetirementActionRequest[];
  readonly groups: readonly LinkedWithdrawalGroup[];
  readonly taxUnit: ConversionFundingTaxUnitEvidence | null;
  /** The year's liability without the linked actions. `candidate` is the one with them. */
  readonly baseline: LiabilityRun | null;
  readonly candidate: LiabilityRun | null;
  /**
   * What each withdrawal would have to pay, by the conversion's id. Has entries only if a trial run
   * found a withdrawal that does not match its conversion's tax.
   */
  readonly requiredFundingAmounts: ReadonlyMap<string, UsdCents>;
  /** One for each of `groups`, in the same order. */
  readonly movements: readonly GroupMovement[];
}

/**
 * Tells how a year's linked conversions and withdrawals moved, and whether each withdrawal paid its
 * conversion's tax to the cent.
 */
export function executeConversionLinkedWithdrawalGroups(
  year: LinkedGroupYear,
): LinkedGroupExecution {
  const ordering = orderingFor(year);
  const positions = new Map(ordering.positions.map((position) => [position.actionId, position]));
  const funding = evaluateFunding(year, positions);
  // A refused evaluation leaves this empty, so every group gets null evidence and the year cannot
  // count as executed.
  const members = funding.status === 'annualGroupEvaluated' ? funding.members : [];
  const groups = year.groups.map((group, place): ExecutedGroup => {
    const movement = year.movements[place];
    // Groups and movements are matched by index, so a missing movement is an error of the caller
    // and not a reason to refuse.
    if (movement === undefined) throw new Error(`Group ${group.groupId} has no movement`);
    const { conversion, withdrawal } = movement;
    const conversionPosition = positions.get(group.conversionActionId) ?? null;
    const withdrawalPosition = positions.get(group.withdrawalActionId) ?? null;
    // Looked up by id, since the members are sorted by schedule and their places need not match
    // those of the groups.
    const fundingEvidence =
      members.find(({ conversionActionId }) => conversionActionId === group.conversionActionId) ??
      null;
    // Without the test for more than zero, a withdrawal of 0 out of 0 would count as moved whole.
    const areWhole = [conversion, withdrawal].every(
      ({ executedAmount, authoredAmount }) =>
        executedAmount > 0 && executedAmount === authoredAmount,
    );
    // After a partial move, neither this nor `areWhole` holds, so the group is incoherent whether
    // it was released or not.
    const areStill = conversion.executedAmount === 0 && withdrawal.executedAmount === 0;
    // The required amount comes from the group's authorization if there is one, then from what a
    // trial run found. A required amount of 0 is kept, because `??` passes over null and undefined
    // but not zero.
    return {
      ...group,
      movement: areWhole ? 'bothLegs' : 'none',
      movementCoherent: isReleasedGroup(group) ? areWhole : areStill,
      conversionExecutedAmount: conversion.executedAmount,
      withdrawalExecutedAmount: withdrawal.executedAmount,
      conversionAuthoredAmount: conversion.authoredAmount,
      withdrawalAuthoredAmount: withdrawal.authoredAmount,
      conversionPosition,
      withdrawalPosition,
      orderingComplete:
        conversionPosition?.scheduleValid === true && withdrawalPosition?.scheduleValid === true,
      fundingEvidence,
      requiredFundingAmount:
        group.fundingAuthority?.requiredFundingAmount ??
        year.requiredFundingAmounts.get(group.conversionActionId) ??
        null,
    };
  });
  // `every` is true for an empty list, so without the check of the length a year with refused
  // funding could pass the second condition.
  const hasMoved =
    members.length > 0 &&
    members.every(({ evaluation }) => evaluation === 'satisfied') &&
    groups.every(
      (group) => group.movement === 'bothLegs' && group.movementCoherent && group.orderingComplete,
    );
  return {
    status: hasMoved ? 'executed' : 'refused',
    movement: hasMoved ? 'bothLegs' : 'none',
    taxYear: year.taxYear,
    ordering,
    groups,
    funding,
  };
}

/** The order of the groups' actions. An action that is requested repeatedly counts once. */
function orderingFor({ taxYear, requests, groups }: LinkedGroupYear): MergedSchedule {
  const ids = new Set(
    groups.flatMap((group) => [group.conversionActionId, group.withdrawalActionId]),
  );
  const legs = new Map<string, RetirementActionRequest>();
  for (const request of requests) {
    const { actionId } = request;
    // The first request with an id wins, and the map keeps the legs in the order of the requests.
    if (ids.has(actionId) && !legs.has(actionId)) legs.set(actionId, request);
  }
  return mergedRetirementActionSchedule(taxYear, [...legs.values()]);
}

function evaluateFunding(
  { groups, movements, taxUnit, baseline, candidate }: LinkedGroupYear,
  positions: ReadonlyMap<string, Position>,
): GroupFundingEvaluation {
  if (taxUnit === null) {
    return refuse('taxUnitUnavailable', [
      'The tax year has no unambiguous filing unit, so no annual liability belongs to it.',
    ]);
  }
  // If both runs are missing, the issue names just the baseline.
  if (baseline === null || candidate === null) {
    return refuse('annualLiabilityUnavailable', [
      baseline === null
        ? 'The baseline (T0) annual liability run is missing.'
        : 'The candidate (T1) annual liability run is missing.',
    ]);
  }
  // The snapshot id is derived from the plan, tax unit, year and tax inputs, but not from the kind
  // of run. Two runs with different labels but the same inputs therefore collide here. Comparing a
  // run with itself would show no added tax and make every required amount zero.
  if (baseline.identity.taxInputSnapshotId === candidate.identity.taxInputSnapshotId) {
    return refuse('liabilityRunIdentityCollided', [
      'The baseline and candidate liability runs must be two distinct runs.',
    ]);
  }
  const members: FundedConversion[] = [];
  const unweighted: string[] = [];
  for (const [place, { allocationWeight, withdrawal }] of movements.entries()) {
    const group = groups[place];
    if (group === undefined) continue;
    const { conversionActionId, personId: conversionPersonId } = group;
    // What moved counts, not what was asked for: a withdrawal of 80 out of 100 funds 80.
    const fundedAmount = withdrawal.executedAmount;
    // A weight of zero is a known amount and goes on to the division. A single null refuses the
    // whole year, since each share depends on all weights.
    if (allocationWeight === null) unweighted.push(conversionActionId);
    else members.push({ conversionActionId, conversionPersonId, allocationWeight, fundedAmount });
  }
  if (unweighted.length > 0) {
    return refuse(
      'allocationWeightUnavailable',
      unweighted.map(
        (id) => `Conversion "${id}" has no stateable taxable principal to allocate by.`,
      ),
    );
  }
  // A conversion without a position goes last. Several of them compare as equal and keep the order
  // of their groups, because the sort is stable.
  const orderOf = ({ conversionActionId }: FundedConversion) =>
    positions.get(conversionActionId)?.order ?? Number.MAX_SAFE_INTEGER;
  // Must come before the evidence is built, which numbers the members by their place. Conversions
  // at positions 7 and 3 get the allocation orders 2 and 1. Places named in its issues also refer
  // to this order.
  members.sort((a, b) => orderOf(a) - orderOf(b));
  const built = buildConversionTaxFundingAnnualGroupEvidence(taxUnit, baseline, candidate, members);
  return built.ok
    ? { status: 'annualGroupEvaluated', members: built.members }
    : refuse('annualGroupUnbuildable', built.issues);
}

function refuse(
  reason: Extract<GroupFundingEvaluation, { status: 'annualGroupRefused' }>['reason'],
  issues: readonly string[],
): GroupFundingEvaluation {
  return { status: 'annualGroupRefused', reason, issues };
}
