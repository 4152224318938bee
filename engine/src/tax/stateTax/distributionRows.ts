import { isMilitarySourceKind, type StateSourceKind } from '../pensionSourceKinds.ts';
import type { RetirementDistributionFact } from '../retirementDistributionFacts.ts';

type Row = RetirementDistributionFact;

/** What a row adds to the state's income before any relief. */
export function includedAmount({ federallyIncludedAmount }: Row): number {
  return Math.max(0, federallyIncludedAmount);
}

export function totalIncluded(rows: readonly Row[]): number {
  let total = 0;
  for (const row of rows) total += includedAmount(row);
  return total;
}

export function isMilitarySource({ sourceKind }: Row): boolean {
  return isMilitarySourceKind(sourceKind);
}

/** Retired pay and survivor benefits. */
export function militaryTotal(rows: readonly Row[]): number {
  return totalIncluded(rows.filter(isMilitarySource));
}

export const RAILROAD_KINDS: readonly StateSourceKind[] = [
  'railroadTier1',
  'railroadTier2',
  'railroadRetirementAct',
];

export function isRailroadSource({ sourceKind }: Row): boolean {
  return RAILROAD_KINDS.includes(sourceKind);
}

/** Whether nothing more is known about a row's source than that it is public, or private. */
export function isUnclassifiedSource({ sourceKind }: Row): boolean {
  return sourceKind === 'unknownPublic' || sourceKind === 'unknownPrivate';
}

const PRIVATE_BUCKET: ReadonlySet<StateSourceKind> = new Set([
  'ordinaryPrivatePension',
  'ira',
  'employerPlan',
  'unknownPrivate',
]);

const PUBLIC_BUCKET: ReadonlySet<StateSourceKind> = new Set([
  'federalCivilService',
  'stateLocalPublic',
  'militaryRetirement',
  'militarySurvivor',
  'unknownPublic',
]);

/**
 * Whether a row counts as private retirement income. For railroad benefits and rows of the kind
 * `governmentSurvivor`, both this and `isInPublicBucket` are false.
 */
export function isInPrivateBucket({ sourceKind }: Row): boolean {
  return PRIVATE_BUCKET.has(sourceKind);
}

export function isInPublicBucket({ sourceKind }: Row): boolean {
  return PUBLIC_BUCKET.has(sourceKind);
}

/** Payments of one plan to one person share its basis. */
export function basisPoolKey(row: Row): string {
  const plan = row.accountId ?? row.planSystemCode ?? row.qualifiedPlanType ?? row.sourceKind;
  return `${row.ownerPersonId}\n${plan}`;
}

/** In the order of the owners' first rows. */
export function rowsByOwner(rows: readonly Row[]): Map<string, Row[]> {
  return Map.groupBy(rows, ({ ownerPersonId }) => ownerPersonId);
}

/** The part of a row's included amount that went into a Roth account. */
export function rothConversionPart(row: Row): number {
  const { rothConversionAmount = 0 } = row;
  return Math.min(includedAmount(row), Math.max(0, rothConversionAmount));
}

export function rothConversionPartAtAge59HalfOrOlder(row: Row): number {
  const { rothConversionAmountAtAge59HalfOrOlder = 0 } = row;
  return Math.min(rothConversionPart(row), Math.max(0, rothConversionAmountAtAge59HalfOrOlder));
}
