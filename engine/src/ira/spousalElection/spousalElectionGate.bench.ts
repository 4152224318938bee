/*
 * Measures one gate call for a surviving spouse late in a projection, where the history is long.
 * The input is built once, when the module loads, so a run of the benchmark covers the gate alone
 * and not the making of its twenty rows.
 */
import { asPersonId, asUsdCents } from '../../model/fieldKinds.ts';
import {
  gateBeneficiarySpousalElectionForAnnualCoordinator,
  type SpousalElectionGateInput,
} from './spousalElectionGate.ts';

/** Twenty projected years after a death in 2025, each with its distribution. */
const in2046: SpousalElectionGateInput = {
  beneficiaryPersonId: asPersonId('ann'),
  decedentPersonId: asPersonId('ben'),
  relationship: 'survivingSpouse',
  deathDate: '2025-05-01',
  taxYear: 2046,
  determinationStage: 'openingOfTaxYear',
  deathYearDecedentResidualRmd: asUsdCents(0),
  electionFacts: {
    soleBeneficiaryStatus: 'verifiedSole',
    unlimitedWithdrawalRight: 'verifiedYes',
    beneficiaryIsDirectSpouseNamedOnIra: 'verifiedYes',
    affirmativeRedesignation: null,
    nonRolloverContributions: [],
    postDeathRequiredDistributionHistory: [],
    factsAsOfDate: '2026-01-05',
    factsProvenance: 'Custodian',
    section402c2j4: { status: 'incomplete', reason: 'unknownDistributionMethod' },
  },
  simulationContext: {
    simulationId: 'plan',
    committedThroughTaxYear: 2045,
    requiredDistributionHistory: Array.from({ length: 20 }, (_, index) => ({
      taxYear: 2026 + index,
      requiredAmount: 400_000,
      distributedAmount: 400_000,
      legalDeadline: `${2026 + index}-12-31`,
      commitId: `plan:ira:${2026 + index}:committed`,
    })),
    nonRolloverContributions: [],
  },
};

/**
 * At the opening of 2046 the gate looks back through 2045, the last committed year. Each row pays
 * its 400,000 in full, so no shortfall cuts the history short and all twenty rows reach the
 * evaluator.
 */
export const benches = {
  'whether a spouse owns an inherited IRA, after twenty projected years': () =>
    gateBeneficiarySpousalElectionForAnnualCoordinator(in2046),
};
