/*
 * Turns the journal that a year has gathered into two sources for publication, one of movements
 * and one of what these did to the accounts. Movements are sorted into a canonical order, while
 * applications keep theirs. Gifts that were taken out of required distributions are described in
 * an overlay beside the movements, marked as no additional movement, so that their money is not
 * counted twice.
 */
import { compareCodeUnits } from '../../../foundation/codeUnitOrder.ts';
import type {
  LegacyQcdCharacterization,
  NonmovingLegacyQcdOverlay,
  RetirementRuntimeApplicationSource,
  RetirementRuntimeSource,
} from '../../../ira/sourceSeries/capturedYear.ts';
import { canonicalRuntimeOccurrenceOrder } from '../../runtimeOccurrenceOrder.ts';
import type { PassState } from '../passState.ts';

export interface GiftsOfYear {
  /** What recurring gifts took of required distributions, in all and by owner. */
  readonly qcdFromRmd: number;
  readonly qcdFromRmdByOwner: ReadonlyMap<string, number>;
  /**
   * The qualified amount may exceed what the owner routed, and is capped when the overlay is
   * built. An owner without an entry counts as 0.
   */
  readonly qcdQualifiedFromRmdByOwner: ReadonlyMap<string, number>;
  /** In the order in which the money moved. */
  readonly legacyQcdCharacterizations: readonly LegacyQcdCharacterization[];
}

export interface CapturedJournal {
  readonly retirementRuntimeSource: RetirementRuntimeSource;
  readonly retirementRuntimeApplicationSource: RetirementRuntimeApplicationSource;
}

/**
 * Publishes the year's journal. `applications` keep the order in which money moved, because replays
 * read it.
 */
export function annualRuntimeJournalCapturePhase(
  planId: string,
  taxYear: number,
  gifts: GiftsOfYear,
  journal: Pick<PassState, 'retirementRuntimeOccurrences' | 'retirementRuntimeApplications'>,
): CapturedJournal {
  // Both sources carry the same plan and year. The movements are sorted into a new array, so the
  // journal's own order is untouched, but the applications are passed on as the very array of the
  // journal. Code that changes that array later would change the published source too.
  const captured = { planId, taxYear };
  return {
    retirementRuntimeSource: {
      status: 'runtimeOccurrenceSourcesCaptured',
      captureBoundary: 'legacyAnnualPassCommittedBeforeYearResultPublication',
      journalValidation: 'notRun',
      ...captured,
      runtimeOccurrences: journal.retirementRuntimeOccurrences.toSorted(
        canonicalRuntimeOccurrenceOrder,
      ),
      nonmovingLegacyQcdOverlay: gifts.qcdFromRmd > 0 ? overlayOf(taxYear, gifts) : null,
      legacyQcdCharacterizations: gifts.legacyQcdCharacterizations,
    },
    retirementRuntimeApplicationSource: {
      status: 'runtimeApplicationSourcesCaptured',
      captureBoundary: 'atOwnedNonRothIraMutationSitesBeforeAnnualGrowth',
      applicationValidation: 'notRun',
      ...captured,
      applications: journal.retirementRuntimeApplications,
    },
  };
}

/**
 * Called only when the gift total is above 0. The total is published as given and is not checked
 * against the sum of the owners' amounts.
 */
function overlayOf(taxYear: number, gifts: GiftsOfYear): NonmovingLegacyQcdOverlay {
  // Owners who routed nothing get no attribution. Spreading the map makes a new array, so the sort
  // below does not disturb the caller's map.
  const routed = [...gifts.qcdFromRmdByOwner].filter(([, gross]) => gross > 0);
  return {
    status: 'nonmovingLegacyQcdCaptured',
    kind: 'legacyQcd',
    taxYear,
    grossAmountPlanDollars: gifts.qcdFromRmd,
    ownerAttributions: routed
      .sort(([a], [b]) => compareCodeUnits(a, b))
      .map(([ownerPersonId, gross]) => ({
        ownerPersonId,
        routedGrossPlanDollars: gross,
        qualifiedLine7ExclusionPlanDollars: Math.min(
          gross,
          gifts.qcdQualifiedFromRmdByOwner.get(ownerPersonId) ?? 0,
        ),
      })),
    physicalMovement: 'notAdditionalMovement',
    inventoryReplay: 'attributedToOwnedIraRequiredDistributionGrosses',
  };
}
