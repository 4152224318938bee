/*
 * Puts the plan's choices about Social Security, state and local tax, Medicare surcharges and
 * heirs into words. Most rows compare the setting with the passed defaults to find its provenance.
 * State tax and per-class heir rates are judged by whether an override is present instead.
 */
import type { Assumptions, Plan } from '#engine/model/plan.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import { type AssumptionGroup, pct, userOrDefault } from '../assumptionRows.ts';

export function lawTogglesGroup(
  { assumptions, household }: Plan,
  defaults: Assumptions,
): AssumptionGroup {
  // Zero means "not used" for the state rate, the local rate and the recent MAGI. A state rate of
  // 0 therefore shows the modeled brackets of the household's state, while 5 shows a flat 5%
  // override.
  const { ssCola, ssHaircut, stateEffectiveTaxPct, localIncomeTaxPct } = assumptions;
  const { recentAnnualMagi, heirTaxRatePct, heirTaxByClass } = assumptions;
  // The comparison goes through JSON text, so it also works for objects such as `ssCola`, which
  // would differ by identity even with equal contents.
  const provenanceOf = (name: keyof Assumptions) =>
    userOrDefault(assumptions[name], defaults[name]);
  // In the heir row, a class without its own rate falls back to the general one: with a general
  // rate of 25 and only an HSA rate of 10, it reads "traditional 25% / HSA 10%". The `??` keeps an
  // explicit 0 as a real rate.
  return {
    id: 'law-toggles',
    label: 'Law & policy toggles',
    rows: [
      {
        id: 'ss-cola',
        label: 'Social Security COLA',
        value:
          ssCola.mode === 'matchInflation'
            ? 'matches general inflation'
            : `fixed ${pct(ssCola.annualPct)}/yr`,
        provenance: provenanceOf('ssCola'),
        sourceId: 'social-security',
      },
      {
        id: 'ss-haircut',
        label: 'Social Security trust-fund cut',
        value: ssHaircut
          ? `${pct(ssHaircut.cutPct)} cut from ${ssHaircut.fromYear}`
          : 'not modeled (scheduled benefits)',
        provenance: provenanceOf('ssHaircut'),
        sourceId: 'social-security',
      },
      {
        id: 'state-tax',
        label: 'State income tax',
        value:
          stateEffectiveTaxPct > 0
            ? `flat ${pct(stateEffectiveTaxPct)} override (modeled brackets bypassed)`
            : `modeled ${household.state} brackets`,
        provenance: stateEffectiveTaxPct > 0 ? 'user-set' : 'published-source',
        sourceId: 'state-income-tax',
      },
      {
        id: 'local-tax',
        label: 'Local income tax',
        value: localIncomeTaxPct > 0 ? `flat ${pct(localIncomeTaxPct)}` : 'none',
        provenance: provenanceOf('localIncomeTaxPct'),
      },
      {
        id: 'recent-magi',
        label: 'Recent annual MAGI (IRMAA lookback seed)',
        value: recentAnnualMagi > 0 ? fmtMoney(recentAnnualMagi) : 'not set',
        provenance: provenanceOf('recentAnnualMagi'),
        sourceId: 'medicare-irmaa',
      },
      {
        id: 'heir-tax',
        label: 'Heir tax on inherited pre-tax balances',
        value: heirTaxByClass
          ? `traditional ${pct(heirTaxByClass.traditional ?? heirTaxRatePct)} / HSA ${pct(heirTaxByClass.hsa ?? heirTaxRatePct)}`
          : pct(heirTaxRatePct),
        provenance: heirTaxByClass ? 'user-set' : provenanceOf('heirTaxRatePct'),
      },
    ],
  };
}
