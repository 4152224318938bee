import { useState } from 'react';
import type { TraditionalAccount } from '#engine/model/plan.ts';
import { ClassificationRow } from './ClassificationRow.tsx';

interface MissingIraTypesProps {
  /** Those whose type is not on record. */
  readonly accounts: readonly TraditionalAccount[];
}

/** Records the types of IRAs where they turn out to be needed. What was answered stays in sight. */
export function MissingIraTypes({ accounts }: MissingIraTypesProps) {
  const [asked, setAsked] = useState(accounts);
  const added = accounts.filter(({ id }) => asked.every((one) => one.id !== id));
  if (added.length > 0) setAsked([...asked, ...added]);
  return asked.map((account) => <ClassificationRow key={account.id} account={account} />);
}
