import { compareCodeUnits } from '../../foundation/codeUnitOrder.ts';
import {
  collectPlanCashFlowProducerIds,
  collidingEncodedCashFlowSegments,
} from '../annualPass/ledger/cashFlowSegments.ts';
import type { CashFlowYear } from './cashFlowYear.ts';
import { collectTaxCharacterMetadata } from './metadataLines.ts';
import { reconcileYearCashFlow } from './reconcile.ts';
import { collectSourceLines } from './sourceLines.ts';
import type { AnnualCashFlowStatement } from './statement.ts';
import { collectTransferLines } from './transferLines.ts';
import { collectUseLines } from './useLines.ts';

/**
 * Builds the statement of where a year's money came from and went, and checks whether it adds up.
 */
export function assembleYearCashFlow(year: CashFlowYear): AnnualCashFlowStatement {
  const { useLines, unownedPlanDollars } = collectUseLines(year);
  const transferLines = collectTransferLines(year, useLines);
  // The line of a distribution stays even if all of it went to charity, because the gift's line
  // refers to it.
  const referredTo = new Set(
    transferLines.flatMap(({ lineage = [] }) => lineage.map(({ lineId }) => lineId)),
  );
  const lines = {
    sourceLines: inOrder(
      collectSourceLines(year).filter(
        (line) => line.amountPlanDollars > 0 || referredTo.has(line.id),
      ),
    ),
    useLines: inOrder(useLines),
    transferLines: inOrder(transferLines),
    taxCharacterMetadata: inOrder(collectTaxCharacterMetadata(year)),
  };
  const reconciliation = reconcileYearCashFlow({
    ...lines,
    unownedPlanDollars,
    collidingEncodedProducerSegments: collidingEncodedCashFlowSegments(
      collectPlanCashFlowProducerIds(year.half.facts.plan),
    ),
  });
  return { ...lines, reconciliation };
}

const inOrder = <Line extends { readonly id: string }>(lines: readonly Line[]): Line[] =>
  lines.toSorted((a, b) => compareCodeUnits(a.id, b.id));
