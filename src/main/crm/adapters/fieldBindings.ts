import type { FieldFreshness } from '#window-bridge/connectorDescriptor.ts';
import type { FieldBinding } from './adapterContract.ts';

export const IMPORT_ID_FRESHNESS: FieldFreshness = {
  trigger: 'sync',
  asOfSource: 'provider-record',
  staleAfterSeconds: null,
};
export const EXPORT_ON_DEMAND_FRESHNESS: FieldFreshness = {
  trigger: 'sync',
  asOfSource: 'local-record',
  staleAfterSeconds: null,
};

// The functions in this file take descriptions of the CRM's fields, which the user sees.

export function identifierImportBindings(
  providerHousehold: string,
  providerContact: string,
): FieldBinding[] {
  const binding = {
    group: 'household-contact-identifiers',
    directions: ['import'],
    freshness: IMPORT_ID_FRESHNESS,
    ownership: 'provider',
    conflictPolicy: 'stage-for-review',
    limitations: [{ code: 'manual-refresh' }, { code: 'no-delete-propagation' }],
  } as const;
  return [
    { ...binding, field: 'household.external-id', providerField: providerHousehold },
    { ...binding, field: 'contact.external-id', providerField: providerContact },
  ];
}

export function workflowExportBindings(
  providerStatus: string,
  providerReviewDate: string,
): FieldBinding[] {
  const binding = {
    ...EXPORTED,
    group: 'plan-workflow',
    limitations: [{ code: 'provider-field-unavailable' }],
  } as const;
  return [
    { ...binding, field: 'plan.status', providerField: providerStatus },
    { ...binding, field: 'plan.review-date', providerField: providerReviewDate },
  ];
}

export function taskExportBindings(
  labels: Readonly<Record<'title' | 'status' | 'dueDate' | 'actionReference', string>>,
): FieldBinding[] {
  const binding = { ...EXPORTED, group: 'tasks-actions' } as const;
  return [
    { ...binding, field: 'task.title', providerField: labels.title },
    { ...binding, field: 'task.status', providerField: labels.status },
    { ...binding, field: 'task.due-date', providerField: labels.dueDate },
    { ...binding, field: 'task.action-reference', providerField: labels.actionReference },
  ];
}

export function documentExportBinding(providerField: string): FieldBinding {
  return {
    ...EXPORTED,
    group: 'generated-document-references',
    field: 'document.reference',
    providerField,
    conflictPolicy: 'append-only',
    limitations: [{ code: 'reference-only' }],
  };
}

const EXPORTED = {
  directions: ['export'],
  freshness: EXPORT_ON_DEMAND_FRESHNESS,
  ownership: 'corvanta',
  conflictPolicy: 'source-wins',
} as const;
