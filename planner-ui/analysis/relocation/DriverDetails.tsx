import type { RelocationRow } from '#engine/compare/relocation/compareCandidates.ts';
import type {
  RelocationDriverFacts,
  RelocationDrivers,
} from '#engine/compare/relocation/stateRuleDrivers.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import { DataTable } from '../../kit/DataTable.tsx';
import { exclusionLabel } from './relocationTexts.ts';

/** Shows how much tax a state's rules for benefits, retirement income and capital gains save. */
export function DriverDetails({ row }: { readonly row: RelocationRow }) {
  const { drivers, modeled, lifetimeStateLocalTax: tax } = row;
  if (drivers === null) return null;
  const { facts } = drivers;
  if (facts === null) {
    return (
      <p>
        {modeled
          ? 'Driver attribution is unavailable for this row.'
          : 'This row was priced without modeled state tax rules (flat override or unmodeled state), so per-driver attribution is unavailable.'}
      </p>
    );
  }
  const { stateName, hasIncomeTax, topRatePct } = facts;
  if (!hasIncomeTax) return <p>{withoutIncomeTax(stateName, tax)}</p>;
  return (
    <>
      <DataTable
        grow
        label={`Drivers for ${stateName}`}
        columns={[
          { title: `Driver (${stateName})`, isText: true, cell: ({ driver }) => driver },
          { title: 'Lifetime state tax it saves', cell: ({ saved }) => saved },
          { title: 'Rule', isText: true, cell: ({ rule }) => rule },
        ]}
        rows={driverRows(facts, drivers)}
        rowKey={({ driver }) => driver}
      />
      <p>
        Each figure prices every year of the ledger again without that one rule, so the figures
        explain the row's lifetime state+local tax of {fmtMoney(tax)}, but need not sum to it. The
        state's top marginal rate is {topRatePct}%, and a negative figure means that the rule costs
        more than going without it.
      </p>
    </>
  );
}

function withoutIncomeTax(stateName: string, tax: number): string {
  const outside = 'Property, sales and other taxes are outside the model.';
  return tax === 0
    ? `${stateName} levies no broad income tax, so the whole state+local line is $0 by construction. ${outside}`
    : `${stateName} levies no broad income tax, so the years lived there contribute $0. The row's ${fmtMoney(tax)} of lifetime state+local tax comes from the years before the move, or from other residences on the way. ${outside}`;
}

interface DriverRow {
  readonly driver: string;
  readonly saved: string;
  readonly rule: string;
}

function driverRows(facts: RelocationDriverFacts, drivers: RelocationDrivers): DriverRow[] {
  const { taxesSocialSecurity, retirementRuleShared: isShared } = facts;
  const forPrivate = exclusionLabel(facts.retirementPrivate);
  const forPublic = exclusionLabel(facts.retirementPublic);
  return [
    {
      driver: 'Social Security treatment',
      saved: taxesSocialSecurity ? '—' : fmtMoney(drivers.ssTreatmentSavings),
      rule: taxesSocialSecurity
        ? 'Taxes the federally taxable part of Social Security'
        : 'Leaves Social Security out of the state base',
    },
    {
      driver: isShared
        ? 'Retirement-income exclusion (one shared rule)'
        : 'Retirement-income exclusions (both buckets)',
      saved: fmtMoney(drivers.retirementExclusionSavings),
      rule: isShared
        ? `All retirement income: ${forPrivate}`
        : `Private: ${forPrivate}; public: ${forPublic}`,
    },
    ...(isShared
      ? []
      : [
          {
            driver: 'of which: the separate public-pension rule',
            saved: fmtMoney(drivers.publicPensionExclusionSavings),
            rule: forPublic,
          },
        ]),
    {
      driver: 'Capital-gain treatment',
      saved: fmtMoney(drivers.capitalGainsTreatmentSavings),
      rule: capitalGainRule(facts),
    },
  ];
}

function capitalGainRule({
  capitalGainsTaxablePct: taxablePct,
  capitalLossCarryforwardConformity: conformity,
}: RelocationDriverFacts): string {
  if (taxablePct < 100) return `${taxablePct}% of net gains in the state base`;
  return conformity === 'currentYearOnly'
    ? 'Gains fully taxed; prior-year loss carryforwards not honored'
    : 'Net gains taxed as ordinary income';
}
