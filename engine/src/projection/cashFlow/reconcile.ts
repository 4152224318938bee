/*
 * Checks that the lines of one year agree with each other and reports each disagreement as a
 * diagnostic instead of throwing. `reconcileYearCashFlow` first totals sources, uses and
 * transfers, then runs separate checks for amounts, ids, identities, links and sums. The year
 * counts as reconciled only if none of them finds anything. Nothing is corrected on the way: the
 * lines are only read, and the totals are returned even when the checks fail.
 */
import type {
  CashFlowLines,
  EntityRef,
  SourceKind,
  SourceLine,
  SourceRole,
  TaxCharacterEntry,
  TransferKind,
  TransferLine,
  UseKind,
  UseLine,
} from './cashFlowLines.ts';

export type CashFlowReasonCode =
  | 'invalidAmount'
  | 'duplicateLineId'
  | 'missingRequiredIdentity'
  | 'invalidLineage'
  | 'cashIdentityMismatch'
  | 'useIdentityMismatch'
  | 'transferIdentityMismatch';

/**
 * `lineIds` is empty when the finding concerns the year as a whole or money without a line. The
 * difference is actual minus expected, and the amounts are left out where a finding is not about
 * an amount.
 */
export interface CashFlowDiagnostic {
  readonly reasonCode: CashFlowReasonCode;
  readonly lineIds: readonly string[];
  readonly expectedPlanDollars?: number;
  readonly actualPlanDollars?: number;
  readonly differencePlanDollars?: number;
}

/** Whether the lines of a year's statement hold together. */
export interface CashFlowReconciliation {
  readonly status: 'reconciled' | 'notReconciled';
  readonly tolerancePlanDollars: number;
  readonly cashIdentityTolerancePlanDollars: number;
  readonly cash: CashIdentity;
  readonly uses: UseIdentity;
  readonly transfers: TransferIdentity;
  readonly reasonCodes: readonly CashFlowReasonCode[];
  readonly diagnostics: readonly CashFlowDiagnostic[];
}

/**
 * Compares all cash that came in to pay for the year with all funded uses. The five destination
 * groups, from household uses to surplus, do not overlap and together make up the destination
 * total.
 */
export interface CashIdentity {
  readonly spendableSourcesPlanDollars: number;
  readonly portfolioFundingPlanDollars: number;
  readonly loanProceedsPlanDollars: number;
  readonly sourceTotalPlanDollars: number;
  readonly fundedHouseholdUsesPlanDollars: number;
  readonly settledTaxPlanDollars: number;
  readonly penaltiesPlanDollars: number;
  readonly contributionsPlanDollars: number;
  readonly surplusInvestmentPlanDollars: number;
  readonly destinationTotalPlanDollars: number;
  /**
   * Sources minus destinations, so a positive figure is money that came in and that no use
   * accounts for.
   */
  readonly differencePlanDollars: number;
}

/**
 * Totals over all uses, given for information. Whether uses agree is judged line by line.
 */
export interface UseIdentity {
  readonly requestedUsesPlanDollars: number;
  readonly fundedUsesPlanDollars: number;
  readonly unfundedUsesPlanDollars: number;
  readonly dispositionTotalPlanDollars: number;
  readonly differencePlanDollars: number;
}

export interface TransferIdentity {
  readonly debitsPlanDollars: number;
  readonly creditsPlanDollars: number;
  readonly differencePlanDollars: number;
}

/** The largest difference at which amounts of one line, or of linked lines, count as equal. */
export const CASH_FLOW_RECONCILIATION_TOLERANCE_PLAN_DOLLARS = 0.01;
/**
 * The largest difference at which a year's cash sources and uses still count as equal. The search
 * for the year's withdrawals settles only to within half a cent.
 */
export const CASH_FLOW_CASH_IDENTITY_TOLERANCE_PLAN_DOLLARS = 0.02;

export interface CollectedLines extends CashFlowLines {
  /** Dollars that could not be assigned to any line. */
  readonly unownedPlanDollars: readonly number[];
  /**
   * Segments that clash once they are encoded. Each is reported as a duplicate id, even if no two
   * lines ended up with the same id.
   */
  readonly collidingEncodedProducerSegments: readonly string[];
}

export function reconcileYearCashFlow(lines: CollectedLines): CashFlowReconciliation {
  const cash = cashIdentity(lines);
  const uses = usesIdentity(lines.useLines);
  const transfers = transferIdentity(lines.transferLines);
  // The cash check spans the whole year and has the wider tolerance. Uses and transfers are
  // compared one line at a time, because in a grand total a line that is 50 too high would hide
  // another that is 50 too low.
  const diagnostics = [
    ...invalidAmounts(lines),
    ...repeatedIds(lines),
    ...missingIdentities(lines),
    ...brokenLineage(lines),
    ...mismatch(
      'cashIdentityMismatch',
      [],
      cash.destinationTotalPlanDollars,
      cash.sourceTotalPlanDollars,
      CASH_FLOW_CASH_IDENTITY_TOLERANCE_PLAN_DOLLARS,
    ),
    ...lines.useLines.flatMap((line) =>
      mismatch(
        'useIdentityMismatch',
        [line.id],
        line.fundedPlanDollars + line.unfundedPlanDollars,
        line.requestedPlanDollars,
      ),
    ),
    ...lines.transferLines.flatMap((line) =>
      mismatch(
        'transferIdentityMismatch',
        [line.id],
        line.creditPlanDollars,
        line.debitPlanDollars,
      ),
    ),
  ];
  // Reason codes are listed once each, in the order in which they first occur, while `diagnostics`
  // keeps each single finding.
  return {
    status: diagnostics.length === 0 ? 'reconciled' : 'notReconciled',
    tolerancePlanDollars: CASH_FLOW_RECONCILIATION_TOLERANCE_PLAN_DOLLARS,
    cashIdentityTolerancePlanDollars: CASH_FLOW_CASH_IDENTITY_TOLERANCE_PLAN_DOLLARS,
    cash,
    uses,
    transfers,
    reasonCodes: [...new Set(diagnostics.map(({ reasonCode }) => reasonCode))],
    diagnostics,
  };
}

/**
 * Gives 0 for an empty list. A single NaN makes the whole total NaN, which `mismatch` then
 * reports.
 */
const sum = (amounts: readonly number[]): number =>
  amounts.reduce((total, amount) => total + amount, 0);

/**
 * Kinds that have a total of their own in the cash identity. A kind that is not listed counts as a
 * household use, so a new kind with its own total must be added here or it would be counted in
 * both.
 */
const USES_OF_THEIR_OWN: ReadonlySet<UseKind> = new Set([
  'settledTax',
  'earlyWithdrawalPenalty',
  'contribution',
  'surplusInvestment',
]);

/**
 * Leaves out sources with the role `postSolveDeposit`: that money never paid for a use, and
 * including it would make each year with such a deposit look unbalanced.
 */
function cashIdentity({ sourceLines, useLines }: CashFlowLines): CashIdentity {
  const ofRole = (role: SourceRole) =>
    sum(sourceLines.map((line) => (line.role === role ? line.amountPlanDollars : 0)));
  const funded = (isCounted: (kind: UseKind) => boolean) =>
    sum(useLines.map((line) => (isCounted(line.kind) ? line.fundedPlanDollars : 0)));
  const ofKind = (kind: UseKind) => funded((other) => other === kind);
  const spendableSourcesPlanDollars = ofRole('spendableSource');
  const portfolioFundingPlanDollars = ofRole('portfolioFunding');
  const loanProceedsPlanDollars = ofRole('loanProceeds');
  const sourceTotalPlanDollars =
    spendableSourcesPlanDollars + portfolioFundingPlanDollars + loanProceedsPlanDollars;
  // Adds up the uses directly instead of the five groups, so the comparison with the sources does
  // not depend on how kinds are grouped.
  const destinationTotalPlanDollars = funded(() => true);
  return {
    spendableSourcesPlanDollars,
    portfolioFundingPlanDollars,
    loanProceedsPlanDollars,
    sourceTotalPlanDollars,
    fundedHouseholdUsesPlanDollars: funded((kind) => !USES_OF_THEIR_OWN.has(kind)),
    settledTaxPlanDollars: ofKind('settledTax'),
    penaltiesPlanDollars: ofKind('earlyWithdrawalPenalty'),
    contributionsPlanDollars: ofKind('contribution'),
    surplusInvestmentPlanDollars: ofKind('surplusInvestment'),
    destinationTotalPlanDollars,
    differencePlanDollars: sourceTotalPlanDollars - destinationTotalPlanDollars,
  };
}

function usesIdentity(useLines: readonly UseLine[]): UseIdentity {
  const requested = sum(useLines.map((line) => line.requestedPlanDollars));
  const funded = sum(useLines.map((line) => line.fundedPlanDollars));
  const unfunded = sum(useLines.map((line) => line.unfundedPlanDollars));
  return {
    requestedUsesPlanDollars: requested,
    fundedUsesPlanDollars: funded,
    unfundedUsesPlanDollars: unfunded,
    dispositionTotalPlanDollars: funded + unfunded,
    differencePlanDollars: requested - (funded + unfunded),
  };
}

/**
 * Sums the debits and credits of all transfers for display only; opposite errors in two transfers
 * can cancel out here but not in the check of each line.
 */
function transferIdentity(transferLines: readonly TransferLine[]): TransferIdentity {
  const debits = sum(transferLines.map((line) => line.debitPlanDollars));
  const credits = sum(transferLines.map((line) => line.creditPlanDollars));
  return {
    debitsPlanDollars: debits,
    creditsPlanDollars: credits,
    differencePlanDollars: debits - credits,
  };
}

/**
 * Returns a list with one finding or none, so that callers can spread it. With 100 expected and
 * 100.005 found nothing is reported; with 100.02 found the difference of 0.02 exceeds the usual
 * cent and is.
 */
function mismatch(
  reasonCode: CashFlowReasonCode,
  lineIds: readonly string[],
  expected: number,
  actual: number,
  tolerance = CASH_FLOW_RECONCILIATION_TOLERANCE_PLAN_DOLLARS,
): CashFlowDiagnostic[] {
  const difference = actual - expected;
  // Written as an early return for agreement, so that NaN, for which the comparison is false,
  // counts as a mismatch. Testing for a difference above the tolerance would let NaN pass.
  if (Math.abs(difference) <= tolerance) return [];
  return [
    {
      reasonCode,
      lineIds,
      expectedPlanDollars: expected,
      actualPlanDollars: actual,
      differencePlanDollars: difference,
    },
  ];
}

/**
 * Requires amounts to be finite and not negative. Metadata lines have no amount of their own, so
 * only their tax character is looked at.
 */
function invalidAmounts(lines: CashFlowLines): CashFlowDiagnostic[] {
  const check = (
    id: string,
    amounts: readonly number[],
    character: readonly TaxCharacterEntry[] = [],
  ): CashFlowDiagnostic[] => {
    const isValid = (amount: number) => Number.isFinite(amount) && amount >= 0;
    // Takes the first bad amount and the first bad tax entry, so a line gives at most two findings
    // however many of its figures are wrong. A capital gain may be negative, since a loss is
    // stated that way, but it still has to be finite.
    const invalid = [
      amounts.find((amount) => !isValid(amount)),
      character.find(({ kind, amountPlanDollars: amount }) =>
        kind === 'capitalGain' ? !Number.isFinite(amount) : !isValid(amount),
      )?.amountPlanDollars,
    ];
    return invalid.flatMap((actualPlanDollars) =>
      actualPlanDollars === undefined
        ? []
        : { reasonCode: 'invalidAmount', lineIds: [id], actualPlanDollars },
    );
  };
  return [
    ...lines.sourceLines.flatMap((line) =>
      check(line.id, [line.amountPlanDollars], line.taxCharacter),
    ),
    ...lines.useLines.flatMap((line) =>
      check(line.id, [line.requestedPlanDollars, line.fundedPlanDollars, line.unfundedPlanDollars]),
    ),
    ...lines.transferLines.flatMap((line) =>
      check(line.id, [line.debitPlanDollars, line.creditPlanDollars], line.taxCharacter),
    ),
    ...lines.taxCharacterMetadata.flatMap((line) => check(line.id, [], [line.taxCharacter])),
  ];
}

function allLines(lines: CashFlowLines) {
  return [
    ...lines.sourceLines,
    ...lines.useLines,
    ...lines.transferLines,
    ...lines.taxCharacterMetadata,
  ];
}

/**
 * Groups lines from all sections together, because links look lines up by id alone. Three lines
 * with one id give a single finding, not three.
 */
function repeatedIds(lines: CollectedLines): CashFlowDiagnostic[] {
  const byId = Map.groupBy(allLines(lines), ({ id }) => id);
  const repeated = [...byId].filter(([, ofId]) => ofId.length > 1).map(([id]) => id);
  return [...repeated, ...lines.collidingEncodedProducerSegments].map((id) => ({
    reasonCode: 'duplicateLineId',
    lineIds: [id],
  }));
}

/**
 * A list of groups: the outer list means that each group is needed, the inner one that any of its
 * kinds will do. So `[['annuityContract', 'account'], ['person']]` asks for a person and for
 * either a contract or an account.
 */
type Required = readonly (readonly EntityRef['entityKind'][])[];

/**
 * What a line has to name, by its kind: at least one entity of each group. Kinds that are missing
 * here need not name any.
 */
const SOURCE_IDENTITIES: Partial<Record<SourceKind, Required>> = {
  wages: [['incomeStream'], ['person']],
  socialSecurity: [['incomeStream'], ['person']],
  pension: [['account'], ['person']],
  annuityPayment: [['annuityContract', 'account'], ['person']],
  tipsLadderCash: [['tipsLadder']],
  recurringIncome: [['incomeStream']],
  oneTimeIncome: [['incomeStream']],
  taxableAccountYield: [['account']],
  taxExemptInterest: [['account']],
  propertySaleProceeds: [['propertyAccount']],
  legacyPropertySaleDeposit: [['propertyAccount']],
  hecmCoordinatedDraw: [['propertyAccount']],
  hecmBackstopDraw: [['propertyAccount']],
  requiredMinimumDistribution: [['requiredDistributionPool', 'account']],
  seppDistribution: [['account']],
  inheritedAccountDistribution: [['account']],
  needBasedPortfolioWithdrawal: [['account']],
  retirementActionWithdrawal: [['retirementAction'], ['account']],
  lifeInsuranceDeathBenefit: [['insurancePolicy'], ['person']],
};

/**
 * Spending categories such as lifestyle, healthcare and settled tax are absent because their lines
 * may stand for the household as a whole.
 */
const USE_IDENTITIES: Partial<Record<UseKind, Required>> = {
  oneTimeGoal: [['goal']],
  debtService: [['account']],
  contribution: [['account']],
  propertyCosts: [['propertyAccount']],
  insurancePremium: [['insurancePolicy']],
  longTermCare: [['person']],
};

/**
 * Covers only the entities attached to a transfer as `identities`; its source and destination
 * endpoints are not consulted, so an account named only there does not satisfy a rule.
 */
const TRANSFER_IDENTITIES: Partial<Record<TransferKind, Required>> = {
  namedRothConversion: [['retirementAction'], ['account'], ['person']],
  aggregateRothConversion: [['account'], ['person']],
  qualifiedCharitableDistribution: [['requiredDistributionPool', 'account']],
  employeeContribution: [['account']],
  employerMatch: [['account']],
  annuityPurchase: [['account'], ['annuityContract']],
  tipsLadderPurchase: [['account'], ['tipsLadder']],
  pensionRollover: [['account']],
  reinvestedYield: [['account']],
};

function missingIdentities(lines: CollectedLines): CashFlowDiagnostic[] {
  // A kind without an entry gets an empty list of groups, for which `some` is false, so nothing is
  // lacking.
  const lacks = (identities: readonly EntityRef[], required: Required = []) =>
    required.some((kinds) => !identities.some(({ entityKind }) => kinds.includes(entityKind)));
  // A deposit made after the year was paid for has to say where it went; without a destination it
  // is treated like a missing identity.
  const isUndeposited = ({ role, postSolveDestination }: SourceLine) =>
    role === 'postSolveDeposit' && postSolveDestination === undefined;
  // A source that both lacks an entity and has no destination is listed once, because the two
  // conditions share one filter.
  const ids = [
    ...lines.sourceLines.filter(
      (line) => lacks(line.identities, SOURCE_IDENTITIES[line.kind]) || isUndeposited(line),
    ),
    ...lines.useLines.filter((line) => lacks(line.identities, USE_IDENTITIES[line.kind])),
    ...lines.transferLines.filter((line) => lacks(line.identities, TRANSFER_IDENTITIES[line.kind])),
  ].map(({ id }): CashFlowDiagnostic => ({ reasonCode: 'missingRequiredIdentity', lineIds: [id] }));
  // Dollars that no line could take have no id to report, so the finding carries the amount and an
  // empty list of ids.
  const unowned = lines.unownedPlanDollars.map(
    (actualPlanDollars): CashFlowDiagnostic => ({
      reasonCode: 'missingRequiredIdentity',
      lineIds: [],
      actualPlanDollars,
    }),
  );
  return [...ids, ...unowned];
}

/**
 * Checks that links lead to a line of this statement and, for two of the relationships, that the
 * amounts on both ends fit together.
 */
function brokenLineage(lines: CashFlowLines): CashFlowDiagnostic[] {
  const published = new Map(allLines(lines).map((line) => [line.id, line]));
  const broken = (...lineIds: readonly string[]): CashFlowDiagnostic => ({
    reasonCode: 'invalidLineage',
    lineIds,
  });
  const ofTransfers = lines.transferLines.flatMap(({ id, debitPlanDollars, lineage = [] }) =>
    lineage.flatMap(({ lineId, relationship }): CashFlowDiagnostic[] => {
      const linked = published.get(lineId);
      // Names both the transfer and the absent target, so that the wrong link can be found from
      // either end.
      if (linked === undefined) return [broken(id, lineId)];
      // The money never reached household cash, so there is no funded amount to compare it with.
      if (relationship === 'divertedBeforeHouseholdCash') return [];
      // Only use lines have a funded amount. For the two relationships that remain, a link to any
      // other sort of line is therefore broken.
      if (!('fundedPlanDollars' in linked)) return [broken(id, lineId)];
      const { fundedPlanDollars: funded, unfundedPlanDollars: unfunded } = linked;
      if (relationship === 'sameDollarLaterStage') {
        return mismatch('invalidLineage', [id, lineId], funded, debitPlanDollars);
      }
      // What the account was credited with beyond the cash that paid for it. With a debit of 500
      // against 300 funded, the excess is 200: allowed if 200 or more was unfunded, reported with
      // a difference of 50 if only 150 was.
      const excess = debitPlanDollars - funded;
      // An excess below the unfunded part is fine, so the two are compared only in one direction.
      // `mismatch` alone would also reject an excess that is too small.
      return excess > unfunded ? mismatch('invalidLineage', [id, lineId], unfunded, excess) : [];
    }),
  );
  // Metadata links have no relationship and no amounts to compare; it is enough that the target
  // exists.
  const ofMetadata = lines.taxCharacterMetadata.flatMap(({ id, relatedLineId }) =>
    relatedLineId === undefined || published.has(relatedLineId) ? [] : broken(id, relatedLineId),
  );
  return [...ofTransfers, ...ofMetadata];
}
