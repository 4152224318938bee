import { describe, expect, test } from 'vitest';
import { annualFundingFixedPoint, type FundingUses } from './fundingFixedPoint.ts';
import type { FundingPrice, FundingRequest } from './fundingYear.ts';

const uses: FundingUses = {
  spendingUsesBeforeTax: 60_000,
  baseCashInflows: 20_000,
  coordinatedHecmCapacity: 0,
  acaActive: false,
  acaGrossEnrollmentPremium: 0,
  acaInitialSupportCodeCount: 0,
};

/** A household that pays a part of every withdrawal as tax, and whose accounts hold `assets`. */
function fund(
  changes: Partial<FundingUses>,
  options: {
    taxRate?: number;
    assets?: number;
    price?: (request: FundingRequest) => Partial<FundingPrice>;
  } = {},
) {
  const { taxRate = 0.2, assets = 1e6, price } = options;
  const needs: number[] = [];
  const inYear = { ...uses, ...changes };
  const funding = annualFundingFixedPoint(inYear, {
    price(request) {
      needs.push(request.need);
      const taken = Math.min(request.need, assets);
      const { healthcare = 0, ...others } = price?.(request) ?? {};
      return {
        requiredNeed: Math.max(
          0,
          inYear.spendingUsesBeforeTax + healthcare - request.cashInflows + taken * taxRate,
        ),
        shortfall: request.need - taken,
        spendingBeforeTax: inYear.spendingUsesBeforeTax + healthcare,
        healthcare,
        overCliff: null,
        hasSupportCodes: false,
        ...others,
      };
    },
    record: (request) => request,
  });
  return { ...funding, needs };
}

describe('withdrawals pay their own taxes', () => {
  test.each([
    ['of a fifth', {}, {}, 50_000],
    ['of nine tenths, which takes a search', {}, { taxRate: 0.9 }, 400_000],
    ['where income covers all', { baseCashInflows: 70_000 }, {}, 0],
  ])('%s', (_, changes, options, need) => {
    const funding = fund(changes, options);
    expect(funding.converged).toBe(true);
    expect(Math.abs(funding.evaluation.need - need)).toBeLessThan(0.1);
    expect(funding.evaluationCount).toBe(funding.needs.length);
  });

  test('also those of accounts that run dry, with the rest missing', () => {
    const { converged, evaluation } = fund({}, { taxRate: 0.5, assets: 30_000 });
    expect(converged).toBe(true);
    expect(evaluation.need).toBeCloseTo(55_000, 1);
  });
});

test('a need that never settles answers with the nearest', () => {
  const jumping = ({ need }: FundingRequest) => ({ requiredNeed: need < 100 ? 150 : 30 });
  const { converged, closestResidual, evaluation, evaluationCount } = fund({}, { price: jumping });
  expect(converged).toBe(false);
  expect(evaluation.need).toBeCloseTo(100, 1);
  expect(closestResidual).toBeCloseTo(50, 1);
  expect(evaluationCount).toBeLessThanOrEqual(160);
});

describe('a reverse mortgage', () => {
  test.each([
    ['lends for spending and never for taxes', 100_000, {}, 40_000],
    ['lends what it can', 15_000, {}, 15_000],
    [
      'lends for the premium that it brings about',
      100_000,
      { price: () => ({ healthcare: 500 }) },
      40_500,
    ],
    [
      'lends nothing where no draw settles',
      100_000,
      { price: ({ need }: FundingRequest) => ({ requiredNeed: need < 100 ? 150 : 30 }) },
      0,
    ],
    ['lends nothing for half a cent', 0.005, {}, 0],
  ])('%s', (_, coordinatedHecmCapacity, options, draw) => {
    const funding = fund({ coordinatedHecmCapacity }, options);
    expect(funding.acceptedCoordinatedHecmDraw).toBe(draw);
    expect(funding.acceptedCashInflows).toBe(20_000 + draw);
  });
});

describe('a marketplace premium of 10,000 that a credit lowers to 2,000', () => {
  const marketplace = { acaActive: true, acaGrossEnrollmentPremium: 10_000 };
  const creditBelow =
    (cliff: number) =>
    ({ need, forceGrossAca }: FundingRequest) => {
      const overCliff = need > cliff;
      return { overCliff, healthcare: overCliff || forceGrossAca ? 10_000 : 2_000 };
    };
  test.each([
    // With the credit 52,500 are needed, and without it 62,500.
    ['is paid with the credit', 70_000, false, 52_500],
    ['is paid whole', 50_000, false, 62_500],
    ['is paid whole where both would hold', 55_000, true, 62_500],
  ])('%s', (_, cliff, isConflict, need) => {
    const funding = fund(marketplace, { price: creditBelow(cliff) });
    expect(funding.evaluation.need).toBeCloseTo(need, 1);
    expect(funding.acaConflictingCliffBasins).toBe(isConflict);
  });

  test('is paid whole where no answer with a credit is found', () => {
    const price = (request: FundingRequest) =>
      request.forceGrossAca
        ? { healthcare: 10_000 }
        : { requiredNeed: request.need < 100 ? 150 : 30 };
    const funding = fund(marketplace, { price });
    expect(funding).toMatchObject({ acaFixedPointFailed: true, converged: true });
    expect(funding.evaluation).toMatchObject({ forceGrossAca: true });
    expect(funding.closestResidual).toBeGreaterThan(0);
  });

  test('is not searched for where support codes stand already', () => {
    const price = creditBelow(55_000);
    const { acaConflictingCliffBasins } = fund(
      { ...marketplace, acaInitialSupportCodeCount: 1 },
      { price },
    );
    expect(acaConflictingCliffBasins).toBe(false);
  });
});
