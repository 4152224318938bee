import type { TaxStrategyTradeoffs } from '#engine/compare/taxStrategy/tradeoffsSchema.ts';
import { Fold } from '#planner-ui/kit/Fold.tsx';
import type { TaxObjectivePolicyId } from './checklistInput.ts';
import styles from './TradeoffBlock.module.css';
import { TradeoffBlock } from './TradeoffBlock.tsx';
import { leadingRows, leftOutText, type MetricBlock, tradeoffBlocks } from './tradeoffRows.ts';

interface TradeoffsProps {
  readonly tradeoffs: TaxStrategyTradeoffs;
  readonly aim: TaxObjectivePolicyId;
}

/**
 * Shows what the proposal changes: first the leading figures for the chosen aim, then all of them.
 */
export function Tradeoffs({ tradeoffs, aim }: TradeoffsProps) {
  const blocks = tradeoffBlocks(tradeoffs);
  const leftOut = leftOutText(tradeoffs);
  return (
    <section aria-label="Trade-offs">
      <TradeoffBlock title={null} rows={leadingRows(tradeoffs, aim)} />
      <p className={styles['dollars']}>Totals are in each year’s own dollars.</p>
      <Fold title={`All trade-offs, ${adverseCount(blocks) || 'none'} of them adverse`}>
        {blocks.map((block) => (
          <TradeoffBlock key={block.title} {...block} />
        ))}
        {leftOut && <p>{leftOut}</p>}
      </Fold>
    </section>
  );
}

const adverseCount = (blocks: readonly MetricBlock[]): number =>
  blocks.flatMap(({ rows }) => rows).filter(({ metric }) => metric.adverse).length;
