import type { TenFortyInputs } from '#engine/imports/form1040Inputs.ts';
import { TaxReturnFields } from '#planner-ui/import/TaxReturnFields.tsx';
import { Button } from '#planner-ui/kit/Button.tsx';
import { TakesFocus } from '#planner-ui/kit/TakesFocus.tsx';
import { Pane } from '#planner-ui/kit/Workbench.tsx';
import { NewIntakeFoot } from './NewIntakeFoot.tsx';
import type { NewIntake } from './useNewIntake.ts';

interface GuidedReturnFormProps {
  readonly clientName: string;
  readonly inputs: TenFortyInputs;
  readonly onChange: (inputs: TenFortyInputs) => void;
  readonly intake: NewIntake;
  readonly onBack: () => void;
  readonly onSubmit: () => void;
}

/** A form for typing in the lines of a household's last tax return, instead of reading a file. */
export function GuidedReturnForm(props: GuidedReturnFormProps) {
  const { clientName, inputs, onChange, intake, onBack, onSubmit } = props;
  return (
    <Pane
      label="New intake"
      isCard
      head={<h2>Form 1040 of {clientName}</h2>}
      foot={
        <NewIntakeFoot intake={intake}>
          <Button onClick={onBack}>Back</Button>
          <Button kind="main" isWorking={intake.reading !== null} onClick={onSubmit}>
            Review the values
          </Button>
        </NewIntakeFoot>
      }
    >
      <TakesFocus>
        <TaxReturnFields inputs={inputs} onChange={onChange} />
      </TakesFocus>
    </Pane>
  );
}
