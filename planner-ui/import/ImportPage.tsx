import { useState } from 'react';
import { EMPTY_1040 } from '#engine/imports/form1040Inputs.ts';
import { Button } from '../kit/Button.tsx';
import { ChoiceButtons } from '../kit/ChoiceButtons.tsx';
import { DraftStep } from './DraftStep.tsx';
import { AnotherFile, FileStep } from './FileStep.tsx';
import { Form1040Step } from './Form1040Step.tsx';
import styles from './ImportPage.module.css';
import { type ImportSourceId, SOURCES } from './importSources.ts';
import { SpreadsheetRolesStep } from './SpreadsheetRolesStep.tsx';
import { useImportDraft } from './useImportDraft.ts';

/**
 * Begins a plan with data that the user already has. Offers the sources, and beside or below them
 * the next step.
 */
export function ImportPage() {
  const [sourceId, setSourceId] = useState<ImportSourceId>('broker');
  const [taxReturn, setTaxReturn] = useState(EMPTY_1040);
  const flow = useImportDraft();
  const { sheet, draft } = flow;

  const step = () => {
    if (sourceId === 'tenforty') {
      return draft ? (
        <DraftStep draft={draft} flow={flow} change={changeLink('Change the lines')} />
      ) : (
        <Form1040Step inputs={taxReturn} onChange={setTaxReturn} flow={flow} />
      );
    }
    const file = { sourceId, onFile: (chosen: File) => flow.takeFile(sourceId, chosen) };
    const anotherFile = <AnotherFile {...file} />;
    if (draft) {
      const change = sheet ? changeLink('Change the columns') : anotherFile;
      return <DraftStep draft={draft} flow={flow} change={change} />;
    }
    if (sheet) return <SpreadsheetRolesStep sheet={sheet} flow={flow} change={anotherFile} />;
    return <FileStep {...file} message={flow.message} />;
  };
  const changeLink = (label: string) => (
    <Button kind="link" onClick={flow.dropDraft}>
      {label}
    </Button>
  );
  return (
    <>
      <h1>Import & migrate</h1>
      <div className={styles['sides']}>
        <ChoiceButtons
          label="Source"
          options={SOURCES}
          value={sourceId}
          onCommit={(id) => {
            flow.startOver();
            setSourceId(id);
          }}
        />
        <div className={styles['steps']}>{step()} </div>
      </div>
    </>
  );
}
