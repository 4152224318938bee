/*
 * Finds contradictions between the members of one action row and returns them as issues, without
 * throwing or changing the row. Checks on the row as a whole are tuples of path, message and
 * predicate that `brokenRules` filters; checks on single allocations need an index in their path,
 * so they are functions instead. The two exported lists run the same checks except for a blank
 * charity, but in a different order, which shows in the result.
 */
import { checkReasons } from '../../model/actionDisposition.ts';
import { laterRepeats } from '../../model/checks/repeats.ts';
import type { PlanIssue, PlanPath } from '../../model/planIssue.ts';
import type { ScenarioActionAllocation, ScenarioActionRow } from '../actionRows.ts';

/**
 * Lists the contradictions in an action of an evaluation, or in one plan's side of a comparison.
 */
export function evaluationActionIssues(action: ScenarioActionRow): PlanIssue[] {
  // The order here is the order of the result, and the tests pin it. The lists are put together on
  // each call because the constants are declared further down; a module-level list up here would
  // read them too early and throw while loading.
  return [
    ...dispositionIssues(action),
    ...resolutionIssues(action),
    ...brokenRules([EXECUTED_TOTAL], action),
    ...repeatedIdentityIssues(action),
    ...brokenRules(
      [
        ...IDENTITY_RULES,
        CONVERSION_TO_CHARITY,
        ...GIFT_RULES,
        BLANK_CHARITY,
        ALIASED_DESTINATION,
        SEVERAL_GIFT_SOURCES,
      ],
      action,
    ),
  ];
}

/**
 * Like `evaluationActionIssues`, but for views: lists the issues of an allocation together, and
 * accepts a gift whose charity is blank.
 */
export function viewActionIssues(action: ScenarioActionRow): PlanIssue[] {
  // Only issues about a single allocation go through the sort. Repeated ids are put first since
  // the sort is stable, so within one allocation they come before its resolution issues.
  // `BLANK_CHARITY` is the one rule left out.
  return [
    ...dispositionIssues(action),
    ...[...repeatedIdentityIssues(action), ...resolutionIssues(action)].sort(byAllocation),
    ...brokenRules(
      [
        EXECUTED_TOTAL,
        ...IDENTITY_RULES,
        ALIASED_DESTINATION,
        CONVERSION_TO_CHARITY,
        ...GIFT_RULES,
        SEVERAL_GIFT_SOURCES,
      ],
      action,
    ),
  ];
}

/**
 * Serves rows and allocations alike, as both have these three members: 100 requested and 50
 * executed must leave 50. The lists in this file apply it to the row only; `actionShape.ts` also
 * applies it to allocations.
 */
export function conservesCents({
  requestedAmountCents,
  executedAmountCents,
  unexecutedAmountCents,
}: ScenarioActionAllocation | ScenarioActionRow): boolean {
  // Subtracted one by one, because a sum of cents could exceed `Number.MAX_SAFE_INTEGER`.
  return requestedAmountCents - executedAmountCents === unexecutedAmountCents;
}

type ActionRule = readonly [
  path: PlanPath,
  message: string,
  isBroken: (action: ScenarioActionRow) => boolean,
];

const brokenRules = (rules: readonly ActionRule[], action: ScenarioActionRow): PlanIssue[] =>
  rules.filter(([, , isBroken]) => isBroken(action)).map(([path, message]) => ({ path, message }));

function dispositionIssues(action: ScenarioActionRow): PlanIssue[] {
  const issues = brokenRules(DISPOSITION_RULES, action);
  // Adds to the same array, so what it reports comes after the rules above and before the total of
  // requested cents. The table below covers only empty `reasons`; issues about their repeats and
  // order come from here.
  checkReasons(action, (path, message) => issues.push({ path, message }));
  return [...issues, ...brokenRules([REQUESTED_TOTAL], action)];
}

/**
 * Rules may overlap, so one mistake can give several issues. An executed, actionable row with 100
 * requested, 60 executed and 40 left is balanced, yet breaks both the rule on the full amount and
 * the one on the remainder.
 */
const DISPOSITION_RULES: readonly ActionRule[] = [
  [
    ['unexecutedAmountCents'],
    'Executed and unexecuted cents must exactly conserve the requested amount',
    (action) => !conservesCents(action),
  ],
  [
    ['executedAmountCents'],
    'An executed action must move the full requested amount',
    ({ outcome, executedAmountCents, requestedAmountCents }) =>
      outcome === 'executed' && executedAmountCents !== requestedAmountCents,
  ],
  [
    ['unexecutedAmountCents'],
    'An executed action cannot leave an unexecuted remainder',
    ({ outcome, unexecutedAmountCents }) => outcome === 'executed' && unexecutedAmountCents !== 0,
  ],
  [
    ['executedAmountCents'],
    'A partial action must move a positive amount',
    ({ outcome, executedAmountCents }) => outcome === 'partial' && executedAmountCents === 0,
  ],
  [
    ['unexecutedAmountCents'],
    'A partial action must leave a positive remainder',
    ({ outcome, unexecutedAmountCents }) => outcome === 'partial' && unexecutedAmountCents === 0,
  ],
  [
    ['outcome'],
    "a nonActionable action must have outcome 'refused' or 'unsupported'",
    ({ readiness, outcome }) => readiness === 'nonActionable' && hasMovedMoney(outcome),
  ],
  [
    ['reasons'],
    'a nonActionable action must carry non-empty reasons',
    ({ readiness, reasons }) => readiness === 'nonActionable' && reasons.length === 0,
  ],
  [
    ['executedAmountCents'],
    'a nonActionable action cannot move money (executedAmountCents must be 0)',
    ({ readiness, executedAmountCents }) =>
      readiness === 'nonActionable' && executedAmountCents !== 0,
  ],
  [
    ['unexecutedAmountCents'],
    'a nonActionable action cannot move money (unexecutedAmountCents must equal requestedAmountCents)',
    ({ readiness, unexecutedAmountCents, requestedAmountCents }) =>
      readiness === 'nonActionable' && unexecutedAmountCents !== requestedAmountCents,
  ],
  [
    ['outcome'],
    "an actionable action must have outcome 'executed' or 'partial'",
    ({ readiness, outcome }) => readiness === 'actionable' && !hasMovedMoney(outcome),
  ],
  [
    ['reasons'],
    'A partial action requires a physical trim reason first',
    ({ outcome, reasons }) => outcome === 'partial' && reasons.length === 0,
  ],
  [
    ['reasons', 0],
    'The first unsupported-action reason must be unsupported',
    ({ outcome, reasons }) => outcome === 'unsupported' && reasons.length === 0,
  ],
];

/**
 * Goes by the outcome alone; the cents have their own rules. It serves both directions: a
 * nonActionable row must not have such an outcome, and an actionable one must.
 */
const hasMovedMoney = (outcome: ScenarioActionRow['outcome']): boolean =>
  outcome === 'executed' || outcome === 'partial';

const REQUESTED_TOTAL: ActionRule = [
  ['sourceAllocations'],
  'allocation requested cents must exactly sum to the action requested amount',
  (action) => !isSumOfAllocations(action, 'requestedAmountCents'),
];
const EXECUTED_TOTAL: ActionRule = [
  ['executedAmountCents'],
  'Source allocation executed cents must sum to the action executedAmountCents',
  (action) => !isSumOfAllocations(action, 'executedAmountCents'),
];

/**
 * Takes each allocation off the action's total and expects 0, as in 200 − 100 − 100. That avoids a
 * large running sum, like `conservesCents`. Without allocations the total itself remains, so a row
 * with a positive amount fails.
 */
const isSumOfAllocations = (
  action: ScenarioActionRow,
  amount: 'requestedAmountCents' | 'executedAmountCents',
): boolean =>
  action.sourceAllocations.reduce(
    (left, allocation) => left - allocation[amount],
    action[amount],
  ) === 0;

/**
 * An unresolved allocation is accepted in a nonActionable row as long as it moved nothing. In an
 * actionable row it gives one issue, or two if cents were executed.
 */
function resolutionIssues({ readiness, sourceAllocations }: ScenarioActionRow): PlanIssue[] {
  const issues: PlanIssue[] = [];
  for (const [index, { resolution, executedAmountCents }] of sourceAllocations.entries()) {
    if (resolution === 'resolved') continue;
    if (executedAmountCents !== 0) {
      issues.push({
        path: ['sourceAllocations', index, 'executedAmountCents'],
        message: 'An unresolved allocation cannot move money (executedAmountCents must be 0)',
      });
    }
    if (readiness === 'actionable') {
      issues.push({
        path: ['sourceAllocations', index, 'resolution'],
        message: "an actionable action requires every sourceAllocation resolution 'resolved'",
      });
    }
  }
  return issues;
}

function repeatedIdentityIssues({ sourceAllocations }: ScenarioActionRow): PlanIssue[] {
  const repeats = (member: 'allocationId' | 'sourceAccountId', name: string): PlanIssue[] =>
    [...laterRepeats(sourceAllocations, (allocation) => [allocation[member]])].map((index) => ({
      path: ['sourceAllocations', index, member],
      message: `duplicate ${name} id "${sourceAllocations[index]?.[member]}"`,
    }));
  // Repeated allocation ids are listed first, then repeated accounts; the sort brings both issues
  // of one allocation together. The first use of an id isn't reported, only later ones.
  return [
    ...repeats('allocationId', 'allocation'),
    ...repeats('sourceAccountId', 'source account'),
  ].sort(byAllocation);
}

/** Sorts issues by allocation. Issues of the same allocation keep their order. */
function byAllocation({ path: [, a] }: PlanIssue, { path: [, b] }: PlanIssue): number {
  // The second part of a path must be an allocation index. For a path such as ['personId'] it
  // would be undefined and give NaN, which sorting treats as equal.
  return Number(a) - Number(b);
}

const IDENTITY_RULES: readonly ActionRule[] = [
  [
    ['personId'],
    'retirement actions require a non-null personId',
    ({ personId }) => personId === null,
  ],
  [
    ['destinationAccountId'],
    'ordinaryWithdrawal actions require a null destinationAccountId',
    ({ kind, destinationAccountId }) =>
      kind === 'ordinaryWithdrawal' && destinationAccountId !== null,
  ],
  [
    ['charityDesignationId'],
    'ordinaryWithdrawal actions require a null charityDesignationId',
    ({ kind, charityDesignationId }) =>
      kind === 'ordinaryWithdrawal' && charityDesignationId !== null,
  ],
  [
    ['destinationAccountId'],
    'rothConversion actions require a non-null destinationAccountId',
    ({ kind, destinationAccountId }) => kind === 'rothConversion' && destinationAccountId === null,
  ],
];

/**
 * Stands apart from `IDENTITY_RULES` because the two lists place it differently: before
 * `ALIASED_DESTINATION` for evaluations, after it for views.
 */
const CONVERSION_TO_CHARITY: ActionRule = [
  ['charityDesignationId'],
  'rothConversion actions require a null charityDesignationId',
  ({ kind, charityDesignationId }) => kind === 'rothConversion' && charityDesignationId !== null,
];

const GIFT_RULES: readonly ActionRule[] = [
  [
    ['destinationAccountId'],
    'qcd actions require a null destinationAccountId',
    ({ kind, destinationAccountId }) => kind === 'qcd' && destinationAccountId !== null,
  ],
  [
    ['charityDesignationId'],
    'qcd actions require a non-null charityDesignationId',
    ({ kind, charityDesignationId }) => kind === 'qcd' && charityDesignationId === null,
  ],
];

/**
 * A null charity gives undefined here, not '', so it is reported by `GIFT_RULES` alone and not
 * twice.
 */
const BLANK_CHARITY: ActionRule = [
  ['charityDesignationId'],
  'qcd actions require a non-blank charityDesignationId',
  ({ kind, charityDesignationId }) => kind === 'qcd' && charityDesignationId?.trim() === '',
];

const ALIASED_DESTINATION: ActionRule = [
  ['destinationAccountId'],
  'conversion destination aliases a source account',
  ({ kind, destinationAccountId, sourceAllocations }) =>
    kind === 'rothConversion' &&
    sourceAllocations.some(({ sourceAccountId }) => sourceAccountId === destinationAccountId),
];

/**
 * Having no allocation breaks this as much as having two.
 */
const SEVERAL_GIFT_SOURCES: ActionRule = [
  ['sourceAllocations'],
  'qcd actions require exactly one source allocation',
  ({ kind, sourceAllocations }) => kind === 'qcd' && sourceAllocations.length !== 1,
];
