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

/** Whatever ended a run, in the fixed words that may be stored and shown. */
export function asActionable(failure: unknown): ActionableError {
  if (!(failure instanceof ConnectorProviderError)) {
    return contentFreeError('unknown', { retryable: false, action: 'contact-support' });
  }
  const { code, ...extras } = failure.actionable;
  return contentFreeError(code, extras);
}

/** The error of a run. Unlike one of a request, it advises only what the run itself can tell. */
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
