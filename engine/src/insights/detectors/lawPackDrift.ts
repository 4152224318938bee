/*
 * Compares the year of the plan's last save with the base years of the legal figures that the
 * projection starts from. Figures that are newer than the save are gathered by component, and the
 * card names them, or speaks of the whole set if every yearly component has moved. It is advice
 * without a patch, since nothing in the plan itself has to change.
 */
import { joinNatural } from '../../foundation/yearLists.ts';
import { activeParameterComponents } from '../../params/componentLookups.ts';
import { PARAMETER_COMPONENT_KEYS } from '../../params/components.ts';
import { PARAMETER_DATA_AS_OF, PARAMETER_DATA_BASIS } from '../../params/dataEdition.ts';
import { packForYear } from '../../params/packForYear.ts';
import type { DetectorContext } from '../card.ts';
import { advisoryDetector, type Finding } from '../detector.ts';
import { savedOn } from './saveStamp.ts';

/**
 * Points out that the law has figures for a later year than that in which the plan was last saved.
 */
export const lawPackDrift = advisoryDetector({
  id: 'law-pack-drift',
  category: 'tax-brackets',
  version: 1,
  find: findNewFigures,
});

function findNewFigures(ctx: DetectorContext): Finding | null {
  const saved = savedOn(ctx);
  // A plan without a known save has no year to compare with, so no drift is claimed.
  if (saved === null) return null;
  const { year: planYear } = saved;
  const figures = packForYear(ctx.projection.startYear).components;
  const components = activeParameterComponents();
  // Components that are not published on a schedule are left out. They would otherwise keep the
  // count below from ever matching the full set.
  const yearly = PARAMETER_COMPONENT_KEYS.filter((key) => components[key].publishes !== null);
  const landed = yearly.filter((key) => !figures[key].standIn && figures[key].baseYear > planYear);
  // Returning here also protects the next step, because the maximum of an empty list would be
  // minus infinity.
  if (landed.length === 0) return null;

  const activeYear = Math.max(...landed.map((key) => figures[key].baseYear));
  // Equal lengths mean that all yearly components are newer, as `landed` is filtered from
  // `yearly`. Otherwise the labels of the newer ones are listed.
  const news =
    landed.length === yearly.length
      ? `brackets, limits, and tables now reflect the ${activeYear} parameter set`
      : `${joinNatural(landed.map((key) => components[key].label))} now reflect ${activeYear} figures`;
  return {
    title: `${activeYear} rules need a plan review`,
    rationale: `The plan was last saved in ${planYear}, but ${news} (data as of ${PARAMETER_DATA_AS_OF}). Re-review key thresholds after the annual update.`,
    impact: {
      qualitative:
        'Annual rule changes can alter tax brackets, contribution limits, and program thresholds.',
    },
    confidence: 'high',
    severity: 'info',
    evidence: [
      { label: 'Plan last-updated year', value: String(planYear), year: planYear },
      { label: 'Active parameter year', value: String(activeYear), year: activeYear },
      { label: 'Parameter data as of', value: PARAMETER_DATA_AS_OF },
      { label: 'Parameter data basis', value: PARAMETER_DATA_BASIS },
    ],
    action: { kind: 'advisory' },
  };
}
