import { DIGEST_CACHE_MAX_ENTRIES, deriveActionStructuralId } from './structuralIds.ts';

const conversion = {
  actionId: 'conversion-2030',
  kind: 'rothConversion',
  year: 2030,
  executionDate: '2030-06-15',
  executionSequence: 1,
  requestedAmount: 2_500_000,
  provenance: { source: 'manual' },
  personId: 'ann',
  allocations: [
    { allocationId: 'first', sourceAccountId: 'ira-1', requestedAmount: 1_500_000 },
    { allocationId: 'second', sourceAccountId: 'ira-2', requestedAmount: 1_000_000 },
  ],
  destinationRothAccountId: 'roth',
  taxFunding: { kind: 'externalCash', amount: 500_000, attested: true },
};
const evidence = ['conversionEvidence', 2030, 'ann', ['ira-1', 'ira-2'], conversion];
// One record more than the cache keeps, used in turn, so that each has left the cache before its
// next use.
const manyEvidences = Array.from({ length: DIGEST_CACHE_MAX_ENTRIES + 1 }, (_, number) => [
  ...evidence,
  number,
]);
let turn = 0;

export const benches = {
  'structural id of an evidence record, known': () => deriveActionStructuralId('bench', evidence),
  'structural id of an evidence record, new': () => {
    turn = (turn + 1) % manyEvidences.length;
    return deriveActionStructuralId('bench', manyEvidences[turn]);
  },
};
