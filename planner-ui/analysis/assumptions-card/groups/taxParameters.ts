/*
 * Makes one row per published parameter source; its `figures` become the value unchanged, which
 * lets the card recognize them, and its id doubles as `sourceId`.
 */
import { LATEST_PACK_YEAR } from '#engine/params/packForYear.ts';
import { PARAMETER_PROVENANCE } from '#engine/params/provenance.ts';
import type { AssumptionGroup } from '../assumptionRows.ts';

export function taxParametersGroup(): AssumptionGroup {
  return {
    id: 'tax-parameters',
    label: `Tax & benefit parameters (published for ${LATEST_PACK_YEAR})`,
    rows: PARAMETER_PROVENANCE.map(({ id, label, figures }) => ({
      id,
      label,
      value: figures,
      provenance: 'published-source',
      sourceId: id,
    })),
  };
}
