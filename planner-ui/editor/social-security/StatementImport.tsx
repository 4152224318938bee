import { useState } from 'react';
import type { YearEarning } from '#engine/model/plan.ts';
import { FileButton } from '../../kit/FileButton.tsx';
import { Notice } from '../../kit/Notice.tsx';
import styles from './StatementImport.module.css';
import { parseSsaStatementXml } from './ssaStatement.ts';

interface ImportNote {
  readonly kind: 'good' | 'bad';
  readonly text: string;
}

interface StatementImportProps {
  readonly onImport: (earnings: readonly YearEarning[]) => void;
}

export function StatementImport({ onImport }: StatementImportProps) {
  const [note, setNote] = useState<ImportNote | null>(null);
  const importFrom = async (file: File) => {
    const text = await file.text().catch(() => null);
    const statement = text === null ? UNREADABLE : parseSsaStatementXml(text);
    if (!statement.ok) {
      setNote({ kind: 'bad', text: statement.message });
    } else if (statement.rows.length === 0) {
      setNote({ kind: 'bad', text: 'That statement has no earnings yet. Nothing was changed.' });
    } else {
      onImport(statement.rows);
      setNote({
        kind: 'good',
        text: `Imported ${statement.rows.length} years of earnings from your statement.`,
      });
    }
  };
  return (
    <>
      <div className={styles['import']}>
        <FileButton small accept=".xml,text/xml,application/xml" onFile={importFrom}>
          Import SSA statement
        </FileButton>
        <p>The statement data that your account at ssa.gov saves as an XML file.</p>
      </div>
      <div role="status">{note && <Notice kind={note.kind}>{note.text}</Notice>}</div>
    </>
  );
}

const UNREADABLE = { ok: false, message: 'That file could not be read.' } as const;
