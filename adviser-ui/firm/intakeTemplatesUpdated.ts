/*
 * Passes a signal without data through window events, from the code that changed the templates to
 * the mounted listeners, which then read for themselves.
 */
import { useEffect, useEffectEvent } from 'react';

export const FIRM_INTAKE_TEMPLATES_UPDATED_EVENT = 'corvanta:firm-intake-templates-updated';

/** Makes intake screens that are open read the firm's templates again. */
export function announceIntakeTemplates(): void {
  dispatchEvent(new Event(FIRM_INTAKE_TEMPLATES_UPDATED_EVENT));
}

export function useIntakeTemplatesUpdated(onUpdated: () => void): void {
  // Calls the newest `onUpdated`, although the listener is added only once.
  const hear = useEffectEvent(onUpdated);
  useEffect(() => {
    addEventListener(FIRM_INTAKE_TEMPLATES_UPDATED_EVENT, hear);
    return () => removeEventListener(FIRM_INTAKE_TEMPLATES_UPDATED_EVENT, hear);
  }, []);
}
