import { FieldShell } from '../kit/FieldShell.tsx';
import { type SearchChoice, SearchSelect } from '../kit/SearchSelect.tsx';
import { type PlanFieldProps, useShellProps } from './fieldHelp.tsx';

type SearchSelectFieldProps<Value extends string> = PlanFieldProps & SearchChoice<Value>;

/** A select field with a search, because there may be hundreds of options. */
export function SearchSelectField<Value extends string>(props: SearchSelectFieldProps<Value>) {
  const { options, placeholder, disabled, value, onCommit, ...field } = props;
  return (
    <FieldShell {...useShellProps(field)}>
      {(control) => (
        <SearchSelect {...{ control, options, placeholder, disabled, value, onCommit }} />
      )}
    </FieldShell>
  );
}
