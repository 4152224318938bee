import { expect, test } from 'vitest';
import type { Answer } from '#archive-parser/records/answers.ts';
import { proposedActions } from '#engine/compare/taxStrategy/testing/proposedActions.ts';
import type { LibraryStore } from '../../libraryStore.ts';
import { ANN, documentsOf, made, storedRun } from '../../testing/adoptedRun.ts';
import { testLibrary } from '../../testing/testLibrary.ts';

const request = proposedActions();

/** A checklist of a client, a memo about it, and a review that looks back on it. */
function advise(library: LibraryStore, clientId: string) {
  const ofClient = {
    ...request,
    baselinePlan: { ...request.baselinePlan, id: `${clientId}-plan` as never },
    proposalPlan: { ...request.proposalPlan, id: `${clientId}-plan` as never },
  };
  const run = storedRun(library, ofClient, clientId);
  const checklist = made(library.createTaxChecklist({ ...run, actionIds: ['gift'] }, ANN));
  const memo = {
    clientId,
    planId: run.planId,
    checklistId: checklist.id,
    title: '2026',
    questionsForCpa: [],
    annotation: '',
    advisorContact: { name: '', firmName: '', email: '', phone: '' },
  };
  const { id } = made(library.createCpaMemo(memo, ANN));
  made(library.finalizeCpaMemo(id, { expectedRevision: 1 }, ANN));
  const later = documentsOf({ ...ofClient, objectivePolicyId: 'max-after-tax-estate' });
  const lookBack = { priorChecklistId: checklist.id, coveredMemoIds: [id] };
  made(library.createRolloverReview({ ...run, ...later, ...lookBack }, ANN));
}

interface Listed {
  readonly id: string;
  readonly corrupted?: true;
}

/** The operations of each family, and a change to a record that must be noticed. */
const FAMILIES = {
  tax_checklists: {
    list: (library) => library.listTaxChecklists(),
    load: (library, id) => library.loadTaxChecklist(id),
    export: (library) => library.exportTaxChecklists(),
    scan: (library) => library.scanIntegrity().taxChecklists,
    forged: ['evaluationJson', '"startYear":2026', '"startYear":2025'],
  },
  cpa_memos: {
    list: (library) => library.listCpaMemos(),
    load: (library, id) => library.loadCpaMemo(id),
    export: (library) => library.exportCpaMemos(),
    scan: (library) => library.scanIntegrity().cpaMemos,
    forged: ['itemsJson', '"status":"proposed"', '"status": "proposed"'],
  },
  rollover_reviews: {
    list: (library) => library.listRolloverReviews(),
    load: (library, id) => library.loadRolloverReview(id),
    export: (library) => library.exportRolloverReviews(),
    scan: (library) => library.scanIntegrity().rolloverReviews,
    forged: ['dispositionsJson', '"unchanged"', '"amountsChanged"'],
  },
} satisfies Record<string, Family>;

interface Family {
  list(library: LibraryStore): Answer<readonly Listed[]>;
  load(library: LibraryStore, id: string): Answer<object>;
  export(library: LibraryStore): Answer<readonly Listed[]>;
  scan(library: LibraryStore): readonly { readonly id: string; readonly bodyOk: boolean }[];
  readonly forged: readonly [member: string, from: string, to: string];
}

type Table = keyof typeof FAMILIES;

const DAMAGES: Record<string, (library: LibraryStore, table: Table, id: string) => void> = {
  truncated: ({ db }, table, id) =>
    void db.prepare(`UPDATE ${table} SET body = substr(body, 1, 60) WHERE id = ?`).run(id),
  'swapped for another client’s': ({ db }, table, id) =>
    void db
      .prepare(
        `UPDATE ${table} SET body = (SELECT body FROM ${table} WHERE id <> ?1) WHERE id = ?1`,
      )
      .run(id),
  'moved to another plan': ({ db }, table, id) =>
    void db.prepare(`UPDATE ${table} SET plan_id = 'other' WHERE id = ?`).run(id),
  /** Changes the record and encrypts it correctly, as only somebody with the key can. */
  forged(library, table, id) {
    const { body } = library.row(`SELECT body FROM ${table} WHERE id = ?`, id) as { body: Buffer };
    const record = JSON.parse(library.openCiphertext(table, id, 'body', body));
    const [member, from, to] = FAMILIES[table].forged;
    expect(record[member]).toContain(from);
    record[member] = record[member].replace(from, to);
    const cell = library.sealCiphertext(table, id, 'body', JSON.stringify(record));
    library.db.prepare(`UPDATE ${table} SET body = ? WHERE id = ?`).run(cell, id);
  },
};

const tables = Object.keys(FAMILIES) as Table[];

test.each(
  tables.flatMap((table) => Object.keys(DAMAGES).map((damage) => [table, damage] as const)),
)('a record of %s that was %s is refused, and the others stay readable', (table, damage) => {
  const library = testLibrary();
  advise(library, 'miller');
  advise(library, 'smith');
  const family: Family = FAMILIES[table];
  const [sound, damaged] = made(family.list(library)).map(({ id }) => id) as [string, string];
  DAMAGES[damage]?.(library, table, damaged);

  // Opened again, because lists cache what they have read until another connection writes.
  const reopened = testLibrary({ file: library.db.location() ?? '' });
  expect(family.load(reopened, damaged)).toEqual({ ok: false, reason: 'corrupted' });
  const listed = made(family.list(reopened)).map(({ id, corrupted = false }) => [id, corrupted]);
  expect(Object.fromEntries(listed)).toEqual({ [sound]: false, [damaged]: true });
  expect(made(family.export(reopened)).map(({ id }) => id)).toEqual([sound]);
  expect(Object.fromEntries(family.scan(reopened).map(({ id, bodyOk }) => [id, bodyOk]))).toEqual({
    [sound]: true,
    [damaged]: false,
  });
});

test('a damaged checklist or memo holds its plan', () => {
  const library = testLibrary();
  advise(library, 'miller');
  const [checklist] = made(library.listTaxChecklists());
  const retire = { expectedRevision: 1, reason: 'Done' };
  made(library.supersedeTaxChecklist(checklist?.id, retire, ANN));
  for (const [table, reason] of [
    ['cpa_memos', 'has_cpa_memo_draft'],
    ['tax_checklists', 'has_tax_checklist'],
  ]) {
    library.db.prepare(`UPDATE ${table} SET body = x'00'`).run();
    const { deletePlan } = testLibrary({ file: library.db.location() ?? '' });
    expect(deletePlan('miller-plan')).toEqual({ ok: false, reason });
  }
});
