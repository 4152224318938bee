import type { LawYearProvenance } from '#archive-parser/records/plans/baselineRules.ts';
import { PARAMETER_DATA_AS_OF, PARAMETER_DATA_BASIS } from '#engine/params/dataEdition.ts';
import { ENGINE_VERSION } from '#engine/version.ts';

interface LawEngineIdentity {
  readonly engineVersion: string;
  readonly basis: string;
  readonly dataAsOf: string;
}

/** The engine and law data with which a record was calculated. */
interface ProducedRecord {
  readonly engineVersion: string;
  readonly lawYearProvenance: Pick<LawYearProvenance, 'basis' | 'dataAsOf'>;
}

/** The engine and law data with which a new build is calculated. */
export const installedLawEngineIdentity: LawEngineIdentity = {
  engineVersion: ENGINE_VERSION,
  basis: PARAMETER_DATA_BASIS,
  dataAsOf: PARAMETER_DATA_AS_OF,
};

const identityOf = ({ engineVersion, lawYearProvenance }: ProducedRecord): LawEngineIdentity => ({
  engineVersion,
  basis: lawYearProvenance.basis,
  dataAsOf: lawYearProvenance.dataAsOf,
});

/** Whether the program now uses another engine or other law data than the record. */
export function hasLawEngineProvenanceDrift(record: ProducedRecord): boolean {
  const { engineVersion, basis, dataAsOf } = identityOf(record);
  return (
    engineVersion !== installedLawEngineIdentity.engineVersion ||
    basis !== installedLawEngineIdentity.basis ||
    dataAsOf !== installedLawEngineIdentity.dataAsOf
  );
}

export function provenanceDriftNoticeText(record: ProducedRecord): string {
  return `Produced under engine ${identityText(identityOf(record))}; this app now runs engine ${identityText(installedLawEngineIdentity)}. Prior records never recompute — run an annual rollover review to compare under current law.`;
}

const identityText = ({ engineVersion, basis, dataAsOf }: LawEngineIdentity): string =>
  `${engineVersion} / ${basis}, data as of ${dataAsOf}`;
