import { useState } from 'react';
import { resolveAssetClassParams } from '#engine/markets/assetClasses.ts';
import { DialogActions, Modal } from '../../dialogs/Modal.tsx';
import { usePlan } from '../../form/planContext.ts';
import { Button } from '../../kit/Button.tsx';
import styles from './ReturnEstimatorModal.module.css';

interface ReturnEstimatorModalProps {
  /** The account's expected return so far. Null if the plan's default return applies. */
  readonly initialPct: number | null;
  readonly onApply: (returnPct: number) => void;
  readonly onClose: () => void;
}

/** Works out an expected return from a rough split into stocks, bonds and cash. */
export function ReturnEstimatorModal({ initialPct, onApply, onClose }: ReturnEstimatorModalProps) {
  const { plan } = usePlan();
  const { usStocks, intlStocks, bonds, cash } = resolveAssetClassParams(
    plan.assumptions.assetClassParams,
  );
  const [stockShare, setStockShare] = useState(() =>
    startingStockShare(initialPct, usStocks.returnPct, cash.returnPct),
  );
  const [bondShare, setBondShare] = useState(() => Math.min(100 - stockShare, 30));
  const cashShare = Math.max(0, 100 - stockShare - bondShare);
  // Multiplies by whole percents, because fractions are inexact: a return of 5.65 could become
  // slightly less and round down.
  const tenths =
    (stockShare * usStocks.returnPct + bondShare * bonds.returnPct + cashShare * cash.returnPct) /
    10;
  const returnPct = Math.round(tenths) / 10;
  return (
    <Modal title="Estimate expected return" onClose={onClose}>
      <p>
        Describe roughly how this account is invested; we blend your long-run nominal return
        assumptions (US stocks {usStocks.returnPct}%, bonds {bonds.returnPct}%, cash{' '}
        {cash.returnPct}%; illustrative, before fees, not a forecast). More stocks means higher
        expected growth and bigger swings; Monte Carlo is where that risk shows up.
      </p>
      {Math.abs(intlStocks.returnPct - usStocks.returnPct) > 1e-9 && (
        <p>
          International stocks are assumed at {intlStocks.returnPct}% and are not part of this
          estimate. Use the allocation panel below to price US and international stocks separately.
        </p>
      )}
      <div className={styles['split']}>
        <ShareSlider
          name="Stocks"
          max={100}
          share={stockShare}
          onChange={(share) => {
            setStockShare(share);
            setBondShare(Math.min(bondShare, 100 - share));
          }}
        />
        <ShareSlider
          name="Bonds"
          max={100 - stockShare}
          share={bondShare}
          onChange={setBondShare}
        />
        <span>Cash</span>
        <span className={styles['remainder']}>remainder</span>
        <span>{cashShare}%</span>
      </div>
      <p role="status">
        <strong className={styles['result']}>{returnPct.toFixed(1)}%</strong>{' '}
        {riskLabel(stockShare)}
      </p>
      <DialogActions>
        <Button onClick={onClose}>Cancel</Button>
        <Button
          kind="main"
          onClick={() => {
            onApply(returnPct);
            onClose();
          }}
        >
          Use {returnPct.toFixed(1)}%
        </Button>
      </DialogActions>
    </Modal>
  );
}

const USUAL_STOCK_SHARE = 60;

/**
 * The percentage of stocks at which the estimate starts: the multiple of 5 that, with cash for the
 * rest, comes closest to `returnPct`. `USUAL_STOCK_SHARE` if that cannot be calculated.
 */
function startingStockShare(returnPct: number | null, stockPct: number, cashPct: number): number {
  if (returnPct === null || stockPct === cashPct) return USUAL_STOCK_SHARE;
  const share = ((returnPct - cashPct) / (stockPct - cashPct)) * 100;
  return Math.min(100, Math.max(0, Math.round(share / 5) * 5));
}

interface ShareSliderProps {
  readonly name: string;
  readonly max: number;
  readonly share: number;
  readonly onChange: (share: number) => void;
}

function ShareSlider({ name, max, share, onChange }: ShareSliderProps) {
  return (
    <>
      <span>{name}</span>
      <input
        type="range"
        aria-label={`${name} percent`}
        min={0}
        max={max}
        step={5}
        value={share}
        onChange={({ target }) => onChange(target.valueAsNumber)}
      />
      <span>{share}%</span>
    </>
  );
}

function riskLabel(stockShare: number): string {
  if (stockShare <= 20) return 'Steady: little growth, small swings';
  if (stockShare <= 40) return 'Cautious: some growth, modest swings';
  if (stockShare <= 60) return 'Balanced: growth with noticeable swings';
  if (stockShare <= 80) return 'Growth: large swings from year to year';
  return 'All for growth: very large swings from year to year';
}
