import {
  accountRef,
  cashFlowLineId,
  type EntityRef,
  iraPoolRef,
  ownerRefs,
  personRef,
  type UseKind,
  type UseLine,
} from './cashFlowLines.ts';
import { type CashFlowYear, ownerOf } from './cashFlowYear.ts';
import { CASH_FLOW_RECONCILIATION_TOLERANCE_PLAN_DOLLARS as TOLERANCE } from './reconcile.ts';

/** The order in which uses are cut if a year falls short: `excess` first, `tax` last. */
const LAYERS = [
  'excess',
  'ideal',
  'target',
  'required',
  'surplus',
  'contribution',
  'penalty',
  'tax',
] as const;

export interface PendingUse extends Pick<UseLine, 'penaltyClass'> {
  readonly id: string;
  readonly kind: UseKind;
  readonly layer: (typeof LAYERS)[number];
  readonly requested: number;
  /** What the year set out to pay. */
  readonly attempted: number;
  readonly identities: readonly EntityRef[];
}

export interface UseLines {
  readonly useLines: readonly UseLine[];
  readonly unownedPlanDollars: readonly number[];
}

/** Lists what household cash was asked to pay, and how much of it was paid. */
export function collectUseLines(year: CashFlowYear): UseLines {
  const unowned: number[] = [];
  const pending = [
    ...lifestyleUses(year),
    ...siteUses(year),
    ...taxUses(year, unowned),
    ...savingUses(year),
  ].filter(({ requested, attempted }) => requested > 0 || attempted > 0);
  const { lines, remainingUnattributed } = attributeCashFlowShortfall(
    pending,
    year.closed.shortfallAfterHecm,
  );
  if (remainingUnattributed > TOLERANCE) unowned.push(remainingUnattributed);
  return { useLines: lines, unownedPlanDollars: unowned };
}

const HOUSEHOLD = 'household';

/** A use that the year sets out to pay in full. */
function use(
  kind: UseKind,
  layer: PendingUse['layer'],
  amount: number,
  part: string,
  identities: readonly EntityRef[] = [],
): PendingUse {
  const id = cashFlowLineId('use', kind, part);
  return { id, kind, layer, requested: amount, attempted: amount, identities };
}

function lifestyleUses({ half, state, closed }: CashFlowYear): PendingUse[] {
  const { layers, guardrails } = half.spending;
  const { lifestyleChange } = closed.evaluation;
  const funded = (amount: number, row: PendingUse): PendingUse => ({ ...row, attempted: amount });
  return [
    use('requiredLifestyle', 'required', layers.requiredLifestyle, HOUSEHOLD),
    funded(
      guardrails.targetLifestyleFunded + lifestyleChange,
      use('targetLifestyle', 'target', layers.targetLifestyle + lifestyleChange, HOUSEHOLD),
    ),
    funded(
      guardrails.idealLifestyleFunded,
      use('idealLifestyle', 'ideal', layers.idealLifestyle, HOUSEHOLD),
    ),
    funded(
      guardrails.excessLifestyleFunded,
      use('excessLifestyle', 'excess', layers.excessLifestyle, HOUSEHOLD),
    ),
    use('healthcare', 'required', state.scalars.healthcare, HOUSEHOLD),
  ];
}

function siteUses({ sites }: CashFlowYear): PendingUse[] {
  return [
    ...sites.goals.map(({ goalId, classification, requested, fundedNominal }) => ({
      ...use('oneTimeGoal', classification, requested, goalId, [{ entityKind: 'goal', goalId }]),
      attempted: fundedNominal,
    })),
    ...sites.debtService.map(({ accountId, ownerPersonId, amount }) =>
      use('debtService', 'required', amount, accountId, ownerRefs(accountId, ownerPersonId)),
    ),
    ...sites.propertyCosts.map(({ accountId: propertyAccountId, amount }) =>
      use('propertyCosts', 'required', amount, propertyAccountId, [
        { entityKind: 'propertyAccount', propertyAccountId },
      ]),
    ),
    ...sites.insurancePremiums.map(({ policyId, subjectPersonId, amount }) =>
      use('insurancePremium', 'required', amount, policyId, [
        { entityKind: 'insurancePolicy', policyId },
        personRef(subjectPersonId),
      ]),
    ),
    ...sites.longTermCare.map(({ personId, careEventIds, payingPolicyIds, net }) =>
      use('longTermCare', 'required', net, personId, [
        personRef(personId),
        ...careEventIds.map((careEventId) => ({ entityKind: 'careEvent' as const, careEventId })),
        ...payingPolicyIds.map((policyId) => ({
          entityKind: 'insurancePolicy' as const,
          policyId,
        })),
      ]),
    ),
  ];
}

/**
 * The year's tax and the penalties on early and non-medical withdrawals. The excise tax on missed
 * distributions counts as tax, not as a penalty.
 */
function taxUses(year: CashFlowYear, unowned: number[]): PendingUse[] {
  const { capture, closed, forced } = year;
  const excise = forced.rmdShortfallExciseTax;
  let left = closed.evaluation.penalties - excise;
  const kind = 'earlyWithdrawalPenalty';
  const penalties = capture.penaltyLines.map((line): PendingUse => {
    const { penaltyClass, amount } = line;
    left -= amount;
    const [parts, identities] =
      line.attribution === 'account'
        ? [['account', line.accountId], ownerRefs(line.accountId, ownerOf(year, line.accountId))]
        : [['rothPool', line.personId], [iraPoolRef(line.personId)]];
    return {
      id: cashFlowLineId('use', kind, ...parts, penaltyClass),
      kind,
      penaltyClass,
      layer: 'penalty',
      requested: amount,
      attempted: amount,
      identities,
    };
  });
  if (left > TOLERANCE) unowned.push(left);
  const tax = closed.evaluation.tax + excise;
  return [use('settledTax', 'tax', tax, HOUSEHOLD), ...penalties];
}

function savingUses({ sites, closed, half }: CashFlowYear): PendingUse[] {
  const target = half.facts.surplusDepositTarget?.account.id;
  const surplus = use('surplusInvestment', 'surplus', closed.surplus, 'unassignedCash');
  return [
    ...sites.contributions.map(
      ({ destinationAccountId, ownerPersonId, requested, credited }): PendingUse => ({
        ...use(
          'contribution',
          'contribution',
          requested,
          destinationAccountId,
          ownerRefs(destinationAccountId, ownerPersonId),
        ),
        attempted: credited,
      }),
    ),
    target === undefined
      ? surplus
      : {
          ...surplus,
          id: cashFlowLineId('use', 'surplusInvestment', 'account', target),
          identities: [accountRef(target)],
        },
  ];
}

/**
 * Subtracts what the year could not pay from its uses, beginning with the least urgent layer.
 * Within a layer, each use loses in proportion to its amount.
 */
export function attributeCashFlowShortfall(
  pending: readonly PendingUse[],
  shortfallAfterHecm: number,
): { readonly lines: UseLine[]; readonly remainingUnattributed: number } {
  const funded = pending.map(({ requested, attempted }) => Math.min(attempted, requested));
  let remaining = Math.max(0, shortfallAfterHecm);
  for (const layer of LAYERS) {
    const places = [...pending.keys()].filter(
      (place) => pending[place]?.layer === layer && (funded[place] ?? 0) > 0,
    );
    const total = places.reduce((sum, place) => sum + (funded[place] ?? 0), 0);
    const take = Math.min(remaining, total);
    let left = take;
    for (const [index, place] of places.entries()) {
      const own = funded[place] ?? 0;
      const isLast = index === places.length - 1;
      const cut = Math.min(own, isLast ? left : (take * own) / total);
      funded[place] = own - cut;
      left -= cut;
    }
    remaining -= take - left;
  }
  const lines = pending.map(({ id, kind, penaltyClass, requested, identities }, place): UseLine => {
    const fundedPlanDollars = funded[place] ?? 0;
    return {
      id,
      kind,
      ...(penaltyClass && { penaltyClass }),
      requestedPlanDollars: requested,
      fundedPlanDollars,
      unfundedPlanDollars: requested - fundedPlanDollars,
      identities,
    };
  });
  return { lines, remainingUnattributed: remaining };
}
