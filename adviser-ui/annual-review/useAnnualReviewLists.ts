import { useEffect, useEffectEvent, useState } from 'react';
import type { AnnualReviewSummary } from '#archive-parser/records/monitoring/annualReviewBody.ts';
import type { AnnualReviewTemplate } from '#archive-parser/records/monitoring/annualReviewTemplateRules.ts';
import type { ScanSession } from '#archive-parser/records/monitoring/scanRecords.ts';
import type { LibraryClient } from '#archive-parser/records/plans/clientRules.ts';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { annualReviewErrorText } from './annualReviewTexts.ts';

/**
 * The annual reviews, and the templates, clients and scans for new ones. Each list is null at
 * first.
 */
interface Lists {
  /** Most recently changed first. */
  readonly reviews: readonly AnnualReviewSummary[] | null;
  readonly templates: readonly AnnualReviewTemplate[] | null;
  readonly clients: readonly LibraryClient[] | null;
  readonly sessions: readonly ScanSession[] | null;
}

export type AnnualReviewLists = ReturnType<typeof useAnnualReviewLists>;

export function useAnnualReviewLists({ annualReviews, library, scans }: DesktopApi) {
  const [lists, setLists] = useState<Lists>({
    reviews: null,
    templates: null,
    clients: null,
    sessions: null,
  });
  const [notice, setNotice] = useState<string | null>(null);

  async function read(): Promise<void> {
    const [reviews, templates, clients, sessions] = await Promise.all([
      annualReviews.list(),
      annualReviews.listTemplates(),
      library.listClients().catch(() => null),
      scans.list(),
    ]);
    // A list that cannot be read keeps its last content. Only the clients become empty, so that no
    // outdated client is offered.
    setLists((known) => ({
      reviews: reviews.ok ? reviews.value : known.reviews,
      templates: templates.ok ? templates.value : known.templates,
      clients: clients ?? [],
      sessions: sessions.ok ? sessions.value : known.sessions,
    }));
    if (!reviews.ok) setNotice(annualReviewErrorText(reviews.reason));
    if (!templates.ok) setNotice(annualReviewErrorText(templates.reason));
    if (!clients) setNotice('Client households could not be listed.');
    if (!sessions.ok) setNotice('Completed scan sessions could not be listed.');
  }
  const readFirst = useEffectEvent(read);
  useEffect(() => {
    readFirst();
  }, []);

  return { ...lists, notice, tell: setNotice, read };
}

/** The client's name, or the id if the client is not in the list. Empty until the list is read. */
export function clientNameOf({ clients }: Pick<Lists, 'clients'>, id: string): string {
  return clients ? (clients.find((client) => client.id === id)?.name ?? id) : '';
}
