/*
 * Measures the yearly requirement for two inherited traditional IRAs, with the classification done
 * beforehand.
 */
import { packForYear } from '../../params/packForYear.ts';
import { classifyInheritedRegime } from './inheritedRegime.ts';
import { inheritedRequirementForYear } from './inheritedRequirement.ts';
import { inheritedIra } from './testing/inheritedIra.ts';

const { pack } = packForYear(2029);

function requirementIn2029(inherited: ReturnType<typeof inheritedIra>) {
  const classification = classifyInheritedRegime({
    accountType: 'traditional',
    accountKind: 'ira',
    inherited,
  });
  // A refused fixture stops the bench with the refusal's reason.
  if (classification.kind === 'refusal') throw new Error(classification.reason);
  const input = { pack, classification, inherited, year: 2029, priorYearEndBalance: 100_000 };
  // The classification and the input are built once, outside this closure, so calling it repeats
  // only the requirement itself.
  return () => inheritedRequirementForYear(input);
}

export const benches = {
  'what a child must take from an inherited IRA': requirementIn2029(
    inheritedIra({ ownerBirthYear: 1945 }, { decedentHadStartedRmds: true }),
  ),
  'what a spouse must take from an inherited IRA': requirementIn2029(
    inheritedIra({ edbCategory: 'surviving-spouse', beneficiaryBirthYear: 1955 }),
  ),
};
