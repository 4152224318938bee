import * as z from 'zod';
import {
  CONNECTOR_FIELD_GROUP,
  CONNECTOR_FIELD_GROUPS,
  type ConnectorField,
} from '#window-bridge/connectorFields.ts';
import { isSafeConnectorConnectionId } from '../safeConnectorId.ts';

// Schemas that several stored documents of connections use.

export const id = z.custom<string>(isSafeConnectorConnectionId);
export const group = z.enum(CONNECTOR_FIELD_GROUPS);
export const field = z.enum(Object.keys(CONNECTOR_FIELD_GROUP) as ConnectorField[]);
