import type { PensionSourceKind } from '../model/pensionStateEligibility.ts';

/** The kind of source that paid a retirement distribution, as state laws distinguish them. */
export type StateSourceKind = Exclude<PensionSourceKind, 'private' | 'public'>;

export function mapPensionSourceToStateKind(
  source: PensionSourceKind = 'private',
): StateSourceKind {
  if (source === 'private') return 'ordinaryPrivatePension';
  return source === 'public' ? 'unknownPublic' : source;
}

const PUBLIC_PENSION_SOURCE_KINDS: ReadonlySet<PensionSourceKind | undefined> = new Set([
  'public',
  'militaryRetirement',
  'militarySurvivor',
  'federalCivilService',
  'stateLocalPublic',
  'railroadTier1',
  'railroadTier2',
  'governmentSurvivor',
  'unknownPublic',
]);

/** Whether a source's payments count among the year's public pensions. */
export function isPublicPensionSourceKind(source: PensionSourceKind | undefined): boolean {
  return PUBLIC_PENSION_SOURCE_KINDS.has(source);
}

export function isMilitarySourceKind(source: PensionSourceKind): boolean {
  return source === 'militaryRetirement' || source === 'militarySurvivor';
}
