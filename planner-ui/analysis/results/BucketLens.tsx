import { useState } from 'react';
import type { PlanProjection } from '#engine/projection/projectPlan.ts';
import { dataColor } from '../../charts/chartStyle.ts';
import { SelectField } from '../../form/SelectField.tsx';
import { Fields } from '../../kit/Fields.tsx';
import { bucketLens } from './bucketLens.ts';
import type { DollarAdjuster } from './dollarAdjuster.ts';
import styles from './ResultsPage.module.css';
import { YearlyMoneyChart } from './YearlyMoneyChart.tsx';

/** A slightly transparent color, so that the grid behind the buckets stays visible. */
const bucketColor = (slot: 1 | 2 | 5) => `color-mix(in srgb, ${dataColor(slot)} 85%, transparent)`;

const BUCKET_PRESETS = {
  three: {
    label: '3 buckets (2 yrs / 8 yrs / growth)',
    spans: [2, 8],
    buckets: [
      { key: 'b0', label: 'Bucket 1, next 2 years of net spending', color: bucketColor(5) },
      { key: 'b1', label: 'Bucket 2, years 3–10', color: bucketColor(2) },
      { key: 'b2', label: 'Bucket 3, growth (the rest)', color: bucketColor(1) },
    ],
  },
  two: {
    label: '2 buckets (3 yrs / growth)',
    spans: [3],
    buckets: [
      { key: 'b0', label: 'Bucket 1, next 3 years of net spending', color: bucketColor(5) },
      { key: 'b1', label: 'Bucket 2, growth (the rest)', color: bucketColor(2) },
    ],
  },
} as const;

type Preset = keyof typeof BUCKET_PRESETS;

const OPTIONS = [
  { value: 'off', label: 'Off' },
  { value: 'three', label: BUCKET_PRESETS.three.label },
  { value: 'two', label: BUCKET_PRESETS.two.label },
] as const;

const STUDIES = 'Woerheide and Nanigian 2012; Estrada 2019';

interface BucketLensProps {
  readonly result: PlanProjection['result'];
  readonly adj: DollarAdjuster;
}

/** Shows the projected balances by when they will be spent. */
export function BucketLens({ result, adj }: BucketLensProps) {
  const [preset, setPreset] = useState<Preset | 'off'>('off');
  return (
    <>
      <p className={styles['lead']}>
        Many retirees think in buckets: a couple of years of spending in cash, several more in
        stable assets, the rest invested for growth. This view reads the same projected balances
        that way: bucket 1 holds the next years of <em>net</em> spending (spending plus taxes, minus
        that year's income), and so on, without changing how the plan is invested or simulated. The
        buckets sum exactly to the investable total every year.
      </p>
      <Fields>
        <SelectField
          label="Bucket definition"
          help={`Purely presentational: pick how the projected balances are segmented. Published studies (${STUDIES}) find no systematic return or safety benefit from actually managing money as buckets, compared with a rebalanced total-return portfolio. The value is legibility, so Corvanta reports buckets but never invests by them.`}
          options={OPTIONS}
          value={preset}
          onCommit={setPreset}
        />
      </Fields>
      {preset !== 'off' && <BucketChart preset={preset} result={result} adj={adj} />}
    </>
  );
}

function BucketChart({ preset, result, adj }: BucketLensProps & { readonly preset: Preset }) {
  const { spans, buckets } = BUCKET_PRESETS[preset];
  const rows = bucketLens(result, spans).map(({ year, buckets: amounts }) => ({
    year,
    ...Object.fromEntries(amounts.map((amount, index) => [`b${index}`, adj(year, amount)])),
  }));
  return (
    <>
      <YearlyMoneyChart
        kind="areas"
        title="Bucket view: projected balances segmented into spending buckets, year by year"
        rows={rows}
        series={buckets}
      />
      <p className={styles['note']}>
        Honest labeling: the research record ({STUDIES}) finds bucket <em>management</em> adds no
        systematic benefit over a rebalanced total-return portfolio, refilling rules are
        market-timing in disguise. Corvanta therefore simulates your plan total-return and offers
        buckets only as this view. Years where income covers spending show an empty bucket 1; near
        the end of the plan the leading buckets drain because fewer spending years remain.
      </p>
    </>
  );
}
