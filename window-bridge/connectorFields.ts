/**
 * All fields that can be exchanged between the library and a CRM. Lists by group keep this order.
 */
export const CONNECTOR_FIELDS_BY_GROUP = {
  'household-contact-identifiers': ['household.external-id', 'contact.external-id'],
  'plan-workflow': ['plan.status', 'plan.review-date'],
  'tasks-actions': ['task.title', 'task.status', 'task.due-date', 'task.action-reference'],
  'generated-document-references': ['document.reference'],
} as const;

export type ConnectorFieldGroup = keyof typeof CONNECTOR_FIELDS_BY_GROUP;
export type ConnectorField = (typeof CONNECTOR_FIELDS_BY_GROUP)[ConnectorFieldGroup][number];

export const CONNECTOR_FIELD_GROUPS = Object.keys(
  CONNECTOR_FIELDS_BY_GROUP,
) as readonly ConnectorFieldGroup[];

export const CONNECTOR_FIELD_GROUP = Object.fromEntries(
  CONNECTOR_FIELD_GROUPS.flatMap((group) =>
    CONNECTOR_FIELDS_BY_GROUP[group].map((field) => [field, group]),
  ),
) as Readonly<Record<ConnectorField, ConnectorFieldGroup>>;
