import type { TenFortyInputs } from '#engine/imports/form1040Inputs.ts';
import { Button } from '../kit/Button.tsx';
import { Card } from '../kit/Card.tsx';
import { TakesFocus } from '../kit/TakesFocus.tsx';
import styles from './ImportPage.module.css';
import { draftFromReturn } from './importDraft.ts';
import { StepMessage } from './StepMessage.tsx';
import { TaxReturnFields } from './TaxReturnFields.tsx';
import type { ImportFlow } from './useImportDraft.ts';

interface Form1040StepProps {
  readonly inputs: TenFortyInputs;
  readonly onChange: (inputs: TenFortyInputs) => void;
  readonly flow: ImportFlow;
}

/** Asks for the lines of the user's last tax return. */
export function Form1040Step({ inputs, onChange, flow }: Form1040StepProps) {
  return (
    <TakesFocus isWanted={flow.isBack}>
      <Card
        title="Your last tax return"
        hint="Type the amounts as they stand on the return, and leave out what it does not have."
      >
        <div className={styles['steps']}>
          <TaxReturnFields inputs={inputs} onChange={onChange} />
          <StepMessage message={flow.message} />
          <div>
            <Button kind="main" onClick={() => flow.takeDraft(draftFromReturn(inputs))}>
              Draft the plan
            </Button>
          </div>
        </div>
      </Card>
    </TakesFocus>
  );
}
