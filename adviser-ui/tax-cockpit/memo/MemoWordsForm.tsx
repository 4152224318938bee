import {
  MAX_CPA_MEMO_CONTACT_CHARS,
  MAX_CPA_MEMO_TEXT_CHARS,
  MAX_CPA_MEMO_TITLE_CHARS,
} from '#archive-parser/records/recordLimits.ts';
import { TextField } from '#planner-ui/form/TextField.tsx';
import { LongTextField } from '../../annual-review/LongTextField.tsx';
import styles from './MemoWorkbench.module.css';
import type { MemoWords } from './memoWords.ts';

interface MemoWordsFormProps {
  readonly words: MemoWords;
  readonly onChange: (words: MemoWords) => void;
}

export function MemoWordsForm({ words, onChange }: MemoWordsFormProps) {
  const { title, questions, annotation, advisorContact } = words;
  return (
    <>
      <h2>Your words</h2>
      <TextField
        label="Title"
        maxLength={MAX_CPA_MEMO_TITLE_CHARS}
        value={title}
        onCommit={(text) => onChange({ ...words, title: text })}
      />
      <LongTextField
        label="Questions for the tax preparer, one a line"
        rows={5}
        value={questions}
        onCommit={(text) => onChange({ ...words, questions: text })}
      />
      <LongTextField
        label="Note"
        rows={4}
        maxLength={MAX_CPA_MEMO_TEXT_CHARS}
        value={annotation}
        onCommit={(text) => onChange({ ...words, annotation: text })}
      />
      <div className={styles['contact']}>
        {CONTACT_FIELDS.map(([name, label]) => (
          <TextField
            key={name}
            label={label}
            maxLength={MAX_CPA_MEMO_CONTACT_CHARS}
            value={advisorContact[name]}
            onCommit={(text) =>
              onChange({ ...words, advisorContact: { ...advisorContact, [name]: text } })
            }
          />
        ))}
      </div>
    </>
  );
}

const CONTACT_FIELDS = [
  ['name', 'Adviser'],
  ['firmName', 'Firm'],
  ['email', 'E-mail'],
  ['phone', 'Phone'],
] as const;
