import { ButtonLink } from '../kit/Button.tsx';
import { Notice } from '../kit/Notice.tsx';
import { useRefusedPlans } from '../workspace/unstoredEdits.ts';

/** Names the plans that the user left although their last edits could not be stored. */
export function RefusedPlans() {
  return useRefusedPlans().map(({ id, name }) => (
    <Notice
      key={id}
      kind="bad"
      action={<ButtonLink to={`/plan/${id}`}>Open it and try again</ButtonLink>}
    >
      <strong>The last changes to “{name}” could not be stored.</strong> There may be no room left
      on this computer. They are kept until the window closes.
    </Notice>
  ));
}
