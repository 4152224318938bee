import { useEffect, useEffectEvent } from 'react';

export const FIRM_INTAKE_TEMPLATES_UPDATED_EVENT = 'corvanta:firm-intake-templates-updated';

/**
 * To be called once the firm's intake templates are stored, so that open screens read them again.
 */
export function announceIntakeTemplates(): void {
  dispatchEvent(new Event(FIRM_INTAKE_TEMPLATES_UPDATED_EVENT));
}

export function useIntakeTemplatesUpdated(onUpdated: () => void): void {
  const hear = useEffectEvent(onUpdated);
  useEffect(() => {
    addEventListener(FIRM_INTAKE_TEMPLATES_UPDATED_EVENT, hear);
    return () => removeEventListener(FIRM_INTAKE_TEMPLATES_UPDATED_EVENT, hear);
  }, []);
}
