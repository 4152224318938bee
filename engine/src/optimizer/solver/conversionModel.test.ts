import { expect, test } from 'vitest';
import { simpleInput, simpleYear } from '../testing/simpleModel.ts';
import { buildOptimizerModel } from './conversionModel.ts';

test('a model is written line by line', () => {
  const year = simpleYear({ spendingNeed: 30_000, exogenousCash: 12_000.5, rmdDivisor: 20 });
  const { lp, binaryCount, bigM } = buildOptimizerModel(simpleInput([year]));
  expect(binaryCount).toBe(0);
  expect(bigM).toBe(1_120_000);
  expect(lp.split('\n')).toEqual([
    'Maximize',
    ' obj: + 1 other1 + 0.75 trad1 + 0.75 inh1 + 0.000001 conv0',
    'Subject To',
    ' tifloor0: + 1 ti0 - 1 conv0 - 1 wt0 - 1 wi0 >= -10000',
    ' fsplit0: + 1 ti0 - 1 fseg0_0 - 1 fseg0_1 - 1 fseg0_2 = 0',
    ' cash0: + 1 wt0 + 1 wi0 + 1 wo0 - 1 save0 - 0.1 fseg0_0 - 0.2 fseg0_1 - 0.3 fseg0_2 = 17999.5',
    ' rmd0: + 1 wt0 - 0.05 trad0 >= 0',
    ' trad0: + 1 trad1 - 1 trad0 + 1 conv0 + 1 wt0 = 0',
    ' inh0: + 1 inh1 - 1 inh0 + 1 wi0 = 0',
    ' other0: + 1 other1 - 1 other0 - 1 conv0 + 1 wo0 - 1 save0 = 0',
    'Bounds',
    ' trad0 = 100000',
    ' inh0 = 0',
    ' other0 = 20000',
    ' 0 <= fseg0_0 <= 10000',
    ' 0 <= fseg0_1 <= 40000',
    'Binaries',
    ' ',
    'End',
  ]);
});

test('money that only passes through taxable accounts brings them into every year', () => {
  const still = { trad: 0, inheritedTrad: 0, other: 0, taxable: 0, proceeds: 0 };
  const passing = simpleYear({ exogenousStrategyMovement: { ...still, taxable: -5 } });
  const { lp } = buildOptimizerModel(simpleInput([simpleYear(), passing]));
  expect(lp).toContain(' taxable0: + 1 taxable1 - 1 taxable0 + 1 wtax0 = 0\n');
  expect(lp).toContain(' taxable1: + 1 taxable2 - 1 taxable1 + 1 wtax1 = -5\n');
});
