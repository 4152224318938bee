import { possessiveOf } from '#engine/model/possessiveOf.ts';
import { Notice } from '../../kit/Notice.tsx';
import { ageListText, type WithheldClaims } from './claimTabTexts.ts';
import type { NameOf } from './sweepTexts.ts';

interface WagesWithholdNoteProps {
  readonly withheld: readonly WithheldClaims[];
  readonly personName: NameOf;
  /** The beginning of the sentence that says where the withheld benefits are taken into account. */
  readonly counted: string;
}

export function WagesWithholdNote({ withheld, personName, counted }: WagesWithholdNoteProps) {
  if (withheld.length === 0) return null;
  return (
    <Notice kind="info">
      {withheld.map(({ personId, claimAges }) => (
        <p key={personId}>
          {possessiveOf(personName(personId), 'Your')} wages in this plan hold back part of the
          benefits before full retirement age at a claim of {ageListText(claimAges)}. {counted}, and
          the months held back raise the benefit from full retirement age, as in the In-your-plan
          tab.
        </p>
      ))}
    </Notice>
  );
}
