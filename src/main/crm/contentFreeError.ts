import type {
  ActionableAction,
  ActionableCode,
  ActionableError,
  BoundedDetail,
} from '#window-bridge/connectorHealth.ts';
import {
  ConnectorProviderError,
  classifyTransportFailure,
  rebuildActionableError,
} from './actionableError.ts';

/** Converts any failure to an error of fixed words, which may be stored and shown. */
export function asActionable(failure: unknown): ActionableError {
  if (!(failure instanceof ConnectorProviderError)) {
    return contentFreeError('unknown', { retryable: false, action: 'contact-support' });
  }
  const { code, ...extras } = failure.actionable;
  return contentFreeError(code, extras);
}

/**
 * Builds the error of a run. Unlike `classifyTransportFailure`, it suggests an action for
 * `permission-denied` and `reconciliation-required` only if `extras` name one.
 */
export function contentFreeError(
  code: ActionableCode,
  extras: Partial<ActionableError> = {},
): ActionableError {
  const { action = USUAL_ACTIONS[code] ?? 'none' } = extras;
  const { boundedDetail = boundedDetailFor(action) } = extras;
  return rebuildActionableError(
    classifyTransportFailure(code, { ...extras, action, boundedDetail }),
  );
}

const USUAL_ACTIONS: Partial<Record<ActionableCode, ActionableAction>> = {
  'authentication-required': 'reauthorize',
  'rate-limited': 'retry',
  'provider-unavailable': 'retry',
  'network-unavailable': 'retry',
};

export function boundedDetailFor(action: ActionableAction): BoundedDetail {
  return action === 'retry' ? 'retry-later' : action;
}
