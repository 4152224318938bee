import { describe, expect, it } from 'vitest';
import type { AcaYearContract } from '../model/acaYearContracts.ts';
import type { Plan } from '../model/planSchema.ts';
import { samplePlan } from '../model/testing/samplePlan.ts';
import { acaContractEditBetween, applyScenarioPatch } from './applyScenario.ts';
import { remove, samplePatch, set } from './testing/samplePatch.ts';

const plan = planWithContracts([stated(2027), following(2026), stated(2028)]);
const { household, expenses } = plan;
const [ann] = household.people;
const alone = { filingStatus: 'single', people: [ann] };

describe('a scenario of a plan with marketplace contracts', () => {
  it.each([
    [
      'a change of the household',
      { household: { state: 'OH' } },
      'householdChanged',
      [2027, 2028],
      [following(2026)],
    ],
    [
      'a partner less',
      { household: alone, accounts: [] },
      'partnerRemoved',
      [2026, 2027, 2028],
      undefined,
    ],
    [
      'another premium',
      { expenses: { healthcare: { pre65MonthlyPremiumPerPerson: 9 } } },
      'premiumChanged',
      [2027, 2028],
      [following(2026)],
    ],
  ])('loses the stale ones with %s', (_, patch, edit, years, acaYears) => {
    const { healthcare } = variantOf(patch).expenses;
    expect(healthcare.acaYears).toEqual(acaYears);
    expect(healthcare.acaYearsRemoved).toEqual([{ edit, years }]);
  });

  it.each([
    ['nothing that they rest on changes', { assumptions: { inflationPct: 3 } }, undefined],
    [
      'a partial plan brings its own',
      { household: { state: 'OH' }, expenses: { healthcare: { acaYears: [stated(2030)] } } },
      [stated(2030)],
    ],
    [
      'a patch brings its own list',
      samplePatch([
        set('/household/state', 'OH', 'KY'),
        set('/expenses/healthcare/acaYears', [stated(2030)], expenses.healthcare.acaYears),
      ]),
      [stated(2030)],
    ],
    [
      'a patch brings its own healthcare',
      samplePatch([
        set('/household/state', 'OH', 'KY'),
        set('/expenses/healthcare', { ...expenses.healthcare, acaYears: [] }, expenses.healthcare),
      ]),
      [],
    ],
    [
      'a patch brings its own expenses',
      samplePatch([
        set('/household/state', 'OH', 'KY'),
        set('/expenses', { ...expenses, baseAnnual: 1 }, expenses),
      ]),
      undefined,
    ],
  ])('keeps them where %s', (_, patch, acaYears = expenses.healthcare.acaYears) => {
    const { healthcare } = variantOf(patch).expenses;
    expect(healthcare.acaYears).toEqual(acaYears);
    expect(healthcare.acaYearsRemoved).toBeUndefined();
  });

  it('has none to lose where it takes them away itself', () => {
    const removal = remove('/expenses/healthcare/acaYears', expenses.healthcare.acaYears);
    const patch = samplePatch([set('/household/state', 'OH', 'KY'), removal]);
    expect(variantOf(patch).expenses.healthcare).toEqual(samplePlan().expenses.healthcare);
  });

  it('is refused as any other', () => {
    expect(applyScenarioPatch(plan, { household: { state: 'Ohio' } })).toMatchObject({ ok: false });
  });

  function variantOf(patch: Readonly<Record<string, unknown>>): Plan {
    const result = applyScenarioPatch(plan, patch);
    if (!result.ok) throw new Error(result.issues.join('; '));
    expect(plan).toEqual(planWithContracts([stated(2027), following(2026), stated(2028)]));
    return result.plan;
  }
});

it('names the first change that matters', () => {
  const [, ben] = household.people;
  const single = { ...household, ...alone } as Plan['household'];
  const editBetween = (base: Plan['household'], edited: Plan['household']) =>
    acaContractEditBetween(
      { ...plan, household: base },
      { ...plan, household: edited, expenses: samplePlan().expenses },
    );
  expect(editBetween(single, household)).toBe('partnerAdded');
  expect(editBetween(single, { ...single, people: ben ? [ben] : [] })).toBe('peopleChanged');
  expect(editBetween(household, { ...household, filingStatus: 'single', state: 'OH' })).toBe(
    'filingStatusChanged',
  );
  expect(editBetween(household, structuredClone(household))).toBeNull();
});

function planWithContracts(acaYears: AcaYearContract[]): Plan {
  const sample = samplePlan();
  const healthcare = { ...sample.expenses.healthcare, acaYears };
  return { ...sample, expenses: { ...sample.expenses, healthcare } };
}

function stated(year: number): AcaYearContract {
  const premiums = Array.from({ length: 12 }, () => 700);
  return {
    year,
    fplRegion: 'contiguous',
    taxFamilyMembers: [
      { personId: 'ann', relationship: 'primary', requiredToFile: 'required', magi: 0 },
    ],
    coveredMembers: [
      {
        personId: 'ann',
        enrollmentPremiumByMonth: premiums,
        slcspBenchmarkPremiumByMonth: premiums,
      },
    ],
    ...returnFacts(),
  };
}

function following(year: number): AcaYearContract {
  return { year, premiumBasis: 'premiumField', ...returnFacts() };
}

function returnFacts() {
  return {
    taxExemptInterest: { state: 'notApplicable', amount: null },
    foreignExclusionAddback: { state: 'notApplicable', amount: null },
    assertions: {
      coverageEligibility: 'supported',
      form8814: 'notApplicable',
      specialAllocation: 'notApplicable',
      marriedFilingSeparatelyException: 'notApplicable',
      selfEmployedHealthInsuranceDeduction: 'notApplicable',
      otherMaterialFacts: 'none',
    },
  } as const;
}
