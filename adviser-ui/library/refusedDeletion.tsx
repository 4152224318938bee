import type { ReactNode } from 'react';
import { Link } from 'react-router';
import type { RefusalReason } from '#archive-parser/records/answers.ts';
import type { LibraryApi } from '#window-bridge/library/libraryApi.ts';
import { taxChecklistErrorText } from '../tax-cockpit/checklistTexts.ts';
import { cockpitAddress } from './cockpitAddress.ts';

/** Says why a plan was not deleted. If a checklist or memo still needs it, links to that. */
export async function refusedDeletion(
  library: LibraryApi,
  planId: string,
  reason: RefusalReason,
): Promise<ReactNode> {
  const holder = await holderOf(library, planId, reason);
  return (
    <>
      Delete failed ({reason}).
      {holder && (
        <>
          {' '}
          {taxChecklistErrorText(reason)} <Link to={holder.address}>{holder.label}</Link>
        </>
      )}
    </>
  );
}

async function holderOf(library: LibraryApi, planId: string, reason: RefusalReason) {
  switch (reason) {
    case 'has_tax_checklist': {
      const listed = await library.listTaxChecklists({ planId });
      const active = listed.ok && listed.value.find(({ superseded }) => !superseded);
      return {
        label: 'Open the checklist',
        address: cockpitAddress(planId, active ? active.baselineId : undefined),
      };
    }
    case 'has_cpa_memo_draft': {
      const listed = await library.listCpaMemos({ planId });
      const draft = listed.ok && listed.value.find(({ status }) => status === 'draft');
      return draft ? { label: 'Open the memo', address: `/memo/${draft.id}` } : null;
    }
    default:
      return null;
  }
}
