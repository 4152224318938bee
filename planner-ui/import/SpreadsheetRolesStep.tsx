import type { ReactNode } from 'react';
import {
  COLUMN_ROLE_LABEL,
  type ColumnRole,
  duplicateColumnRoles,
  duplicateRoleMessage,
} from '#engine/imports/columnRoles.ts';
import { describeSetAsideRows } from '#engine/imports/spreadsheetRowTexts.ts';
import { countOf } from '../explain/countOf.ts';
import { Button } from '../kit/Button.tsx';
import { Card } from '../kit/Card.tsx';
import { DataTable } from '../kit/DataTable.tsx';
import { FilterSelect } from '../kit/FilterSelect.tsx';
import { Notice } from '../kit/Notice.tsx';
import { TakesFocus } from '../kit/TakesFocus.tsx';
import styles from './ImportPage.module.css';
import { draftFromSheet, type OpenSheet } from './importDraft.ts';
import { StepMessage } from './StepMessage.tsx';
import type { ImportFlow } from './useImportDraft.ts';

const ROLE_OPTIONS = (Object.keys(COLUMN_ROLE_LABEL) as ColumnRole[]).map((value) => ({
  value,
  label: COLUMN_ROLE_LABEL[value],
}));

const DUPLICATE_ROLE_ALERT_ID = 'import-duplicate-role-alert';
const ROWS_SHOWN = 5;

interface SpreadsheetRolesStepProps {
  readonly sheet: OpenSheet;
  readonly flow: ImportFlow;
  /** A control for choosing another file. */
  readonly change: ReactNode;
}

/** Asks what each column of a spreadsheet holds, above its first rows. */
export function SpreadsheetRolesStep({ sheet, flow, change }: SpreadsheetRolesStepProps) {
  const { analysis, roles, source } = sheet;
  const { header, dataRows, skippedRows } = analysis;
  const duplicated = duplicateColumnRoles(roles);
  const columns = header.map((cell, column) => {
    const title = cell.trim() || `Column ${column + 1}`;
    return {
      id: String(column),
      title,
      tip: (
        <div className={styles['role']}>
          <FilterSelect
            label={`What “${title}” holds`}
            options={ROLE_OPTIONS}
            value={roles[column] ?? 'ignore'}
            onCommit={(role) => flow.setSheet({ ...sheet, roles: roles.with(column, role) })}
          />
        </div>
      ),
      isText: true,
      cell: (row: readonly string[]) => row[column],
    };
  });
  return (
    <TakesFocus>
      <Card
        title="What does each column hold?"
        hint={
          <>
            {`${source.file}, ${countOf(dataRows.length, 'row')}. `}
            {change}
          </>
        }
      >
        <div className={styles['steps']}>
          <DataTable
            label="First rows of the spreadsheet"
            grow
            columns={columns}
            rows={dataRows.slice(0, ROWS_SHOWN)}
            rowKey={(_, index) => index}
          />
          <div id={DUPLICATE_ROLE_ALERT_ID} role="alert">
            {duplicated.length > 0 && (
              <Notice kind="warn">{duplicateRoleMessage(duplicated)}</Notice>
            )}
          </div>
          {skippedRows.length > 0 && (
            <p className={styles['origin']}>
              Left out, since no amount stands below a heading there:{' '}
              {describeSetAsideRows(skippedRows)}
            </p>
          )}
          <StepMessage message={flow.message} />
          <div>
            <Button
              kind="main"
              disabled={duplicated.length > 0}
              aria-describedby={DUPLICATE_ROLE_ALERT_ID}
              onClick={() => flow.takeDraft(draftFromSheet(sheet))}
            >
              Draft the plan
            </Button>
          </div>
        </div>
      </Card>
    </TakesFocus>
  );
}
