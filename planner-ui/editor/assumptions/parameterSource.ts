import { PARAMETER_PROVENANCE, type ParameterSource } from '#engine/params/provenance.ts';

/** Where a group of law figures was published, for the help beside a field. */
export function parameterSource(id: string): ParameterSource | undefined {
  return PARAMETER_PROVENANCE.find((source) => source.id === id);
}
