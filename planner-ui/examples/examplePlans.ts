/*
 * Gathers the entries exported by the household files into one ordered list and an index by id.
 * The index is derived from the list when the module loads, so adding an example takes an import
 * and a place in the list, and lookups follow. Neither step calls `build`: a plan is made only
 * when a caller asks an entry for one.
 */
import type { ExampleEntry } from './exampleEntry.ts';
import { aggressiveSaver } from './households/aggressiveSaver.ts';
import { annuityPurchasesEstate, noAnnuityBrokerage } from './households/annuityPurchasesEstate.ts';
import { baristaFire } from './households/baristaFire.ts';
import { bracketFillRoth } from './households/bracketFillRoth.ts';
import { bridgeEarlyRetirement } from './households/bridgeEarlyRetirement.ts';
import { all401kNoBridge, brokerageBridge401k } from './households/brokerageBridge401k.ts';
import { coastFire } from './households/coastFire.ts';
import { earlyCareerMatch } from './households/earlyCareerMatch.ts';
import { earlyRetireeAca } from './households/earlyRetireeAca.ts';
import { exampleCouple } from './households/exampleCouple.ts';
import { glidepathAllocation, staticAllocationControl } from './households/glidepathAllocation.ts';
import { fixedTargetSpending, guardrailsFlexGoals } from './households/guardrailsFlexGoals.ts';
import { brokerageNoHsa, hsaPropertyDepth } from './households/hsaPropertyDepth.ts';
import { hsaStealthRetirement } from './households/hsaStealthRetirement.ts';
import { inheritedIraBeneficiary } from './households/inheritedIraBeneficiary.ts';
import { leanFatFire } from './households/leanFatFire.ts';
import { ltcShock } from './households/ltcShock.ts';
import { movingStateTax } from './households/movingStateTax.ts';
import { rmdIrmaa } from './households/rmdIrmaa.ts';
import { salaryGrowthEscalation } from './households/salaryGrowthEscalation.ts';
import { survivorYears } from './households/survivorYears.ts';
import { noHeadStartGrad, tamselAccountHeadStart } from './households/tamselAccountHeadStart.ts';
import { underSavedSingle } from './households/underSavedSingle.ts';

/**
 * Begins with three examples for newcomers. The others roughly follow a life, from the first
 * paycheck to the last years.
 */
export const EXAMPLE_PLANS: readonly ExampleEntry[] = [
  exampleCouple,
  earlyCareerMatch,
  underSavedSingle,

  noHeadStartGrad,
  tamselAccountHeadStart,
  salaryGrowthEscalation,
  coastFire,
  baristaFire,
  aggressiveSaver,
  leanFatFire,
  hsaStealthRetirement,
  all401kNoBridge,
  brokerageBridge401k,
  bridgeEarlyRetirement,
  earlyRetireeAca,
  brokerageNoHsa,
  hsaPropertyDepth,
  movingStateTax,
  fixedTargetSpending,
  guardrailsFlexGoals,
  staticAllocationControl,
  glidepathAllocation,
  noAnnuityBrokerage,
  annuityPurchasesEstate,
  bracketFillRoth,
  rmdIrmaa,
  survivorYears,
  ltcShock,
  inheritedIraBeneficiary,
];

/**
 * Filled once, from the list above. With a repeated id the later entry would win without an error
 * and the earlier one could no longer be found, so ids have to be unique in the whole list.
 */
const EXAMPLES_BY_ID: ReadonlyMap<string, ExampleEntry> = new Map(
  EXAMPLE_PLANS.map((example) => [example.id, example]),
);

/**
 * Needs the bare id, without the prefix that `exampleStorageId` puts in front. An unknown id gives
 * undefined, which callers such as `openExampleFresh` turn into a failed opening.
 */
export function getExampleById(id: string): ExampleEntry | undefined {
  return EXAMPLES_BY_ID.get(id);
}
