import type { ClientPresentationPayload } from '../presentationPayload.ts';

/** A comparison as an adviser might show it. */
export const samplePayload: ClientPresentationPayload = {
  householdName: 'Alex and Jordan',
  scenarioLabel: 'Retire two years earlier',
  scenarioDescription: 'Both stop working at 63 and live on savings until 67.',
  freshness: 'Deterministic current · spending capacity current · Monte Carlo current',
  householdFacts: [{ label: 'State', baseline: 'Ohio', proposal: 'Ohio', change: '—' }],
  headline: [
    {
      label: 'Ending after-tax estate',
      baseline: '$1,610,000',
      proposal: '$1,240,000',
      change: '−$370,000',
    },
    {
      label: 'Lifetime tax & penalties',
      baseline: '$812,000',
      proposal: '$701,000',
      change: '−$111,000',
    },
  ],
  capacity: [
    {
      label: 'Annual spending capacity',
      baseline: '$118,000',
      proposal: '$107,000',
      change: '−$11,000',
    },
  ],
  risk: [{ label: 'Success rate', baseline: '91%', proposal: '84%', change: '−7 points' }],
  timeline: [
    {
      year: 2031,
      baselineIncome: '$142,000',
      proposalIncome: '$38,000',
      incomeChange: '−$104,000',
      proposalSpending: '$96,000',
      proposalTax: '$7,200',
    },
  ],
  householdMap: {
    width: 520,
    height: 160,
    nodes: [
      {
        label: 'Alex',
        kind: 'person',
        typeLabel: 'Person',
        completeness: 'complete',
        x: 0,
        y: 20,
        width: 180,
        height: 60,
        amountHidden: false,
        relations: ['owns Alex’s rollover IRA'],
      },
      {
        label: 'Alex’s rollover IRA',
        kind: 'account',
        typeLabel: 'Traditional IRA',
        completeness: 'partial',
        x: 320,
        y: 20,
        width: 200,
        height: 60,
        amountHidden: true,
        relations: ['owned by Alex'],
      },
    ],
    edges: [{ path: 'M 180 50 C 250 50, 250 50, 320 50', label: 'owns' }],
  },
};
