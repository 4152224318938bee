import type {
  ListedHouseholdMapAction,
  NewHouseholdMapAction,
} from '#archive-parser/records/householdMaps/householdMapActionRules.ts';
import type {
  HouseholdMapAnnotation,
  ListedHouseholdMapAnnotation,
} from '#archive-parser/records/householdMaps/householdMapAnnotationRules.ts';
import { MAX_HOUSEHOLD_MAP_LABEL_CHARS } from '#archive-parser/records/recordLimits.ts';
import type { HouseholdMapNode } from '#planner-ui/household-map/householdMapNode.ts';
import { completenessCaption } from '#planner-ui/household-map/mapTexts.ts';
import { EDIT_SURFACE_ROUTES } from '#planner-ui/household-map/mapViewModel.ts';
import { type MissingFact, missingFactsOf } from '#planner-ui/household-map/missingFacts.ts';
import { ANNOTATION_STATUS_LABEL, provenanceText } from './discoveryTexts.ts';

/** A household's map with what advisers have noted on it. */
export interface DiscoveryViewModel {
  readonly nodes: readonly DiscoveryNode[];
  readonly missingFacts: readonly MissingFact[];
  readonly openActions: readonly ListedHouseholdMapAction[];
  /** How many notes cannot be read. It is unknown which map items they belong to. */
  readonly corruptedAnnotations: number;
  readonly corruptedActions: number;
}

export interface DiscoveryNode {
  /** The id of the map item. Its note is stored under this key. */
  readonly nodeKey: string;
  readonly label: string;
  readonly completenessLabel: string;
  /** The page of the plan on which the item is edited. */
  readonly editTo: string;
  readonly annotation: HouseholdMapAnnotation | null;
  /** "Confirmed · Statement, as of Dec 3, 2026"; null where nothing is noted. */
  readonly badge: string | null;
}

export function buildDiscoveryViewModel(
  graphNodes: readonly HouseholdMapNode[],
  annotations: readonly ListedHouseholdMapAnnotation[],
  actions: readonly ListedHouseholdMapAction[],
): DiscoveryViewModel {
  return {
    nodes: graphNodes.map(({ id: nodeKey, label, completeness, editSurface }) => {
      const annotation =
        annotations.find((noted) => !noted.corrupted && noted.nodeKey === nodeKey) ?? null;
      return {
        nodeKey,
        label,
        completenessLabel: completenessCaption(completeness.state),
        editTo: EDIT_SURFACE_ROUTES[editSurface],
        annotation,
        badge: annotation && annotationBadge(annotation),
      };
    }),
    missingFacts: missingFactsOf(graphNodes),
    openActions: openActions(actions),
    corruptedAnnotations: annotations.filter(({ corrupted }) => corrupted).length,
    corruptedActions: actions.filter(({ corrupted }) => corrupted).length,
  };
}

function annotationBadge({ status, sourceLabel, asOfIso }: HouseholdMapAnnotation): string {
  return [ANNOTATION_STATUS_LABEL[status], provenanceText(sourceLabel, asOfIso)]
    .filter(Boolean)
    .join(' · ');
}

/** The follow-ups that are still open, without unreadable ones. */
export function openActions(
  actions: readonly ListedHouseholdMapAction[],
): readonly ListedHouseholdMapAction[] {
  return actions.filter(({ corrupted, status }) => !corrupted && status === 'open');
}

/** A note as typed in the form. An empty `asOfIso` means that it has no date. */
export interface AnnotationDraft
  extends Pick<HouseholdMapAnnotation, 'status' | 'note' | 'sourceLabel'> {
  readonly asOfIso: string;
}

export function draftFromAnnotation(annotation: HouseholdMapAnnotation | null): AnnotationDraft {
  if (!annotation) return { status: 'unknown', note: '', sourceLabel: '', asOfIso: '' };
  const { status, note, sourceLabel, asOfIso } = annotation;
  return { status, note, sourceLabel, asOfIso: asOfIso ?? '' };
}

/** The input for a new follow-up about a fact that the plan lacks. */
export function createFollowUpInput(
  clientId: string,
  { nodeId, nodeLabel, fact }: MissingFact,
  annotation: HouseholdMapAnnotation | null,
): NewHouseholdMapAction {
  return {
    clientId,
    nodeKey: nodeId,
    title: storedLabel(fact),
    detail: `Missing on the household map: ${storedLabel(nodeLabel)}`,
    sourceLabel: annotation?.sourceLabel ?? '',
    asOfIso: annotation?.asOfIso ?? null,
  };
}

/**
 * Shortens a label and replaces its control characters, otherwise the library would refuse it.
 * Account names can be too long, or contain such characters from pasted text.
 */
export function storedLabel(label: string): string {
  return label.replace(/\p{Cc}/gu, ' ').slice(0, MAX_HOUSEHOLD_MAP_LABEL_CHARS);
}
