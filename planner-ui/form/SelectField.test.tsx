import { useState } from 'react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from '../kit/renderForTest.tsx';
import { SelectField } from './SelectField.tsx';

const STATES = [
  { value: 'CA', label: 'California' },
  { value: 'OH', label: 'Ohio' },
] as const;

function StateField() {
  const [state, setState] = useState<'CA' | 'OH' | ''>('');
  return (
    <SelectField
      label="State"
      placeholder="Choose a state"
      options={STATES}
      value={state}
      onCommit={setState}
    />
  );
}

test('shows a placeholder that cannot be chosen, until something else is', async () => {
  render(<StateField />);
  const field = page.getByLabelText('State');
  await expect.element(field).toHaveDisplayValue('Choose a state');
  await expect.element(page.getByRole('option', { name: 'Choose a state' })).toBeDisabled();
  await field.selectOptions('Ohio');
  await expect.element(field).toHaveDisplayValue('Ohio');
  await expect.element(field).toHaveAttribute('title', 'Ohio');
  expect(page.getByRole('option', { name: 'Choose a state' }).query()).toBeNull();
});
