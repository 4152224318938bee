import {
  type ConnectorHealthHistoryStore,
  createPersistentConnectorHealthHistoryStore,
} from '../healthHistoryStore.ts';
import type { Clock } from '../retryPolicy.ts';
import { NOT_STORED } from '../storedText.ts';

export function createMemoryConnectorHealthHistoryStore(
  clock?: Clock,
): ConnectorHealthHistoryStore {
  return createPersistentConnectorHealthHistoryStore(NOT_STORED, clock);
}
