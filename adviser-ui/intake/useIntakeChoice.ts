import { useState } from 'react';
import type { FirmIntakeTemplate } from '#archive-parser/records/firm/intakeTemplateRules.ts';
import type { IntakeSourceType } from '#archive-parser/records/intake/intakeSessionBody.ts';
import type { LibraryClient } from '#archive-parser/records/plans/clientRules.ts';
import type { PlanSummary } from '#archive-parser/records/plans/planRules.ts';
import { lastActiveClient } from '../library/activeClient.ts';
import type { IntakeChoice } from './intakeRequest.ts';
import { SOURCE_LABELS } from './intakeTexts.ts';

/** The clients, plans and templates to choose from for a new intake. */
export interface IntakeOffer {
  readonly clients: readonly LibraryClient[];
  readonly plans: readonly PlanSummary[];
  readonly templates: readonly FirmIntakeTemplate[];
  /** The client in the page's address. Null if there is none. */
  readonly clientId: string | null;
}

const SOURCES = (
  [
    ['broker-csv', 'A CSV download of Schwab, Fidelity or Vanguard'],
    ['generic-csv', 'A CSV with one row for each account'],
    ['projectionlab-json', 'Its JSON data export'],
    ['pdf-document', 'Its text, page by page, to read beside the plan'],
    ['guided-1040', 'Line values, typed from last year’s return'],
  ] satisfies readonly [IntakeSourceType, string][]
).map(([value, description]) => ({ value, label: SOURCE_LABELS[value], description }));

/**
 * The sources from which the program reads incomes or the recent MAGI. A refresh updates nothing
 * else.
 */
const REFRESH_SOURCES = SOURCES.filter(
  ({ value }) => value === 'projectionlab-json' || value === 'guided-1040',
);

/**
 * The choices for a new intake. If the chosen plan is not among the client's readable plans, the
 * first of these takes its place.
 */
export function useIntakeChoice({ clientId, templates, ...offer }: IntakeOffer) {
  const [chosen, setChosen] = useState({
    clientId: clientId ?? lastActiveClient(),
    mode: 'new-plan' as 'new-plan' | 'refresh',
    planId: '',
    templateId: '',
    sourceType: 'broker-csv' as IntakeSourceType,
  });
  const clients = offer.clients.filter(({ archived, corrupted }) => !archived && !corrupted);
  // Undefined if the chosen household is archived, unreadable or gone, because its documents must
  // not go to another household.
  const client =
    chosen.clientId === null ? clients[0] : clients.find(({ id }) => id === chosen.clientId);
  const plans = offer.plans.filter((plan) => plan.clientId === client?.id && !plan.corrupted);
  const plan = plans.find(({ id }) => id === chosen.planId) ?? plans[0];
  const template = templates.find(({ id }) => id === chosen.templateId);
  const isRefresh = chosen.mode === 'refresh';
  const sources = isRefresh ? REFRESH_SOURCES : SOURCES;
  const source = sources.find(({ value }) => value === chosen.sourceType);
  const choice: IntakeChoice = {
    clientId: client?.id ?? '',
    sourceType: source?.value ?? 'guided-1040',
    aim: isRefresh
      ? { kind: 'refresh', targetPlanId: plan?.id ?? '' }
      : { kind: 'new-plan', template },
  };
  return {
    clients,
    client,
    plans,
    plan,
    template,
    mode: chosen.mode,
    sources,
    choice,
    choose: (change: Partial<typeof chosen>) => setChosen({ ...chosen, ...change }),
  };
}
