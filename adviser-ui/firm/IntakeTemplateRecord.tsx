import {
  type FirmIntakeTemplate,
  type FirmTemplateField,
  firmTemplateFieldTarget,
} from '#archive-parser/records/firm/intakeTemplateRules.ts';
import {
  MAX_DEFAULT_VALUE_CHARS,
  MAX_FIRM_TEMPLATE_FIELDS,
  MAX_FIRM_TEMPLATE_TEXT_CHARS,
} from '#archive-parser/records/recordLimits.ts';
import { countOf } from '#planner-ui/explain/countOf.ts';
import { CheckboxField } from '#planner-ui/form/CheckboxField.tsx';
import { SelectField } from '#planner-ui/form/SelectField.tsx';
import { TextField } from '#planner-ui/form/TextField.tsx';
import { addAndFocus } from '#planner-ui/kit/addAndFocus.ts';
import { Button } from '#planner-ui/kit/Button.tsx';
import { CardActions } from '#planner-ui/kit/Card.tsx';
import { FieldShell } from '#planner-ui/kit/FieldShell.tsx';
import { Fields } from '#planner-ui/kit/Fields.tsx';
import { Record } from '#planner-ui/kit/Record.tsx';
import { useListRemovals } from '#planner-ui/kit/removals.ts';
import { Toned } from '#planner-ui/kit/Toned.tsx';
import firmPanel from './FirmPanel.module.css';
import styles from './IntakeTemplateRecord.module.css';
import { isInPlans } from './intakeTemplateProblems.ts';

const FIELDS = 'intake-template-fields';

interface IntakeTemplateRecordProps {
  readonly template: FirmIntakeTemplate;
  readonly onChange: (template: FirmIntakeTemplate) => void;
  readonly onRemove: () => void;
}

export function IntakeTemplateRecord({ template, onChange, onRemove }: IntakeTemplateRecordProps) {
  const { name, serviceModel, fields } = template;
  const removals = useListRemovals(FIELDS);
  const setFields = (next: readonly FirmTemplateField[]) => onChange({ ...template, fields: next });
  return (
    <Record title={name.trim() || 'New template'} figure={countOf(fields.length, 'field')}>
      <Fields>
        <TextField
          label="Template name"
          placeholder="e.g. New retirement client"
          maxLength={MAX_FIRM_TEMPLATE_TEXT_CHARS}
          value={name}
          onCommit={(text) => onChange({ ...template, name: text })}
        />
        <TextField
          label="Service model"
          labelEnd=" (optional)"
          placeholder="e.g. Comprehensive planning"
          maxLength={MAX_FIRM_TEMPLATE_TEXT_CHARS}
          value={serviceModel}
          onCommit={(text) => onChange({ ...template, serviceModel: text })}
        />
      </Fields>
      {fields.length === 0 && <p>No fields yet.</p>}
      <div ref={removals.list}>
        <ol className={firmPanel['rows']}>
          {fields.map((field) => (
            <TemplateFieldRow
              key={field.id}
              field={field}
              onChange={(next) => setFields(fields.map((one) => (one === field ? next : one)))}
              onRemove={(button) =>
                removals.remove(button, field.label, () =>
                  setFields(fields.filter((one) => one !== field)),
                )
              }
            />
          ))}
        </ol>
      </div>
      <CardActions>
        <Button
          disabled={fields.length >= MAX_FIRM_TEMPLATE_FIELDS}
          onClick={() => addAndFocus(() => setFields([...fields, newField()]))}
        >
          Add field
        </Button>
        <Button onClick={onRemove}>Delete template</Button>
      </CardActions>
    </Record>
  );
}

export const newField = (): FirmTemplateField => ({
  id: crypto.randomUUID(),
  label: '',
  role: 'primary',
  key: '',
  requirement: 'required',
});

interface TemplateFieldRowProps {
  readonly field: FirmTemplateField;
  readonly onChange: (field: FirmTemplateField) => void;
  readonly onRemove: (button: HTMLElement) => void;
}

function TemplateFieldRow({ field, onChange, onRemove }: TemplateFieldRowProps) {
  const { defaultValue, ...withoutDefault } = field;
  const named = field.label || 'this field';
  return (
    <li className={styles['field']} data-item={FIELDS}>
      <TextField
        label="Label"
        placeholder="e.g. Date of birth"
        maxLength={MAX_FIRM_TEMPLATE_TEXT_CHARS}
        value={field.label}
        onCommit={(label) => onChange({ ...field, label })}
      />
      <SelectField
        label="Asked of"
        options={ROLES}
        value={field.role}
        onCommit={(role) => onChange({ ...field, role })}
      />
      <TextField
        label="Plan field"
        labelEnd=" (e.g. dob, state)"
        placeholder="dob"
        maxLength={MAX_FIRM_TEMPLATE_TEXT_CHARS}
        value={field.key}
        onCommit={(key) => onChange({ ...field, key })}
      />
      <SelectField
        label="Requirement"
        options={REQUIREMENTS}
        value={field.requirement}
        onCommit={(requirement) => onChange({ ...field, requirement })}
      />
      <CheckboxField
        label="Firm default"
        name={`Set a firm default for ${named}`}
        value={defaultValue !== undefined}
        onCommit={(isSet) => onChange(isSet ? { ...field, defaultValue: '' } : withoutDefault)}
      />
      <FieldShell label="Default value">
        {(control) => (
          <input
            {...control}
            type="text"
            aria-label={`Firm default value for ${named}`}
            placeholder="No default"
            maxLength={MAX_DEFAULT_VALUE_CHARS}
            disabled={defaultValue === undefined}
            value={defaultValue ?? ''}
            onChange={({ target }) => onChange({ ...field, defaultValue: target.value })}
          />
        )}
      </FieldShell>
      <p className={styles['target']} role="status">
        <code>{firmTemplateFieldTarget(field)}</code>
        {field.key !== '' && !isInPlans(field) && (
          <Toned tone="warn"> No plan has this field.</Toned>
        )}
      </p>
      <Button
        small
        aria-label={`Remove field ${field.label}`}
        onClick={({ currentTarget }) => onRemove(currentTarget)}
      >
        Remove field
      </Button>
    </li>
  );
}

const TEMPLATE_ROLE_LABELS = {
  primary: 'Primary client',
  spouse: 'Spouse',
  household: 'Household',
} as const satisfies Record<FirmTemplateField['role'], string>;

const ROLES = (['primary', 'spouse', 'household'] as const).map((value) => ({
  value,
  label: TEMPLATE_ROLE_LABELS[value],
}));

const REQUIREMENTS = [
  { value: 'required', label: 'Required' },
  { value: 'optional', label: 'Optional' },
] as const;
