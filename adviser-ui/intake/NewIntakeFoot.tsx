import type { ReactNode } from 'react';
import { Notice } from '#planner-ui/kit/Notice.tsx';
import { FootLine, PaneFoot } from '#planner-ui/kit/PaneFoot.tsx';
import type { NewIntake } from './useNewIntake.ts';

interface NewIntakeFootProps {
  readonly intake: NewIntake;
  readonly children: ReactNode;
}

/** Shows why an intake could not be created, which file is being read, and the buttons. */
export function NewIntakeFoot({ intake: { error, reading }, children }: NewIntakeFootProps) {
  return (
    <PaneFoot>
      <div role="alert">{error !== null && <Notice kind="bad">{error}</Notice>}</div>
      <FootLine
        says={<span role="status">{reading?.fileName && `Reading “${reading.fileName}”…`}</span>}
      >
        {children}
      </FootLine>
    </PaneFoot>
  );
}
