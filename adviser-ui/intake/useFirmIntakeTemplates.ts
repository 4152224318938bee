/*
 * Supplies the firm's intake templates to a component, reading them on mount and again whenever an
 * update is announced. Refused and rejected reads both end as "unreadable".
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { refuse } from '#archive-parser/records/answers.ts';
import type { FirmIntakeTemplate } from '#archive-parser/records/firm/intakeTemplateRules.ts';
import { useLatestRequest } from '#planner-ui/kit/useLatestRequest.ts';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { useIntakeTemplatesUpdated } from '../firm/intakeTemplatesUpdated.ts';

/** Null until they have been read. */
export type FirmTemplates = readonly FirmIntakeTemplate[] | 'unreadable' | null;

/** The firm's intake templates. `announceIntakeTemplates` makes the hook read them again. */
export function useFirmIntakeTemplates(
  { getFirmIntakeTemplates }: Pick<DesktopApi['library'], 'getFirmIntakeTemplates'>,
  onUnreadable?: () => void,
): FirmTemplates {
  const [templates, setTemplates] = useState<FirmTemplates>(null);
  const { begin } = useLatestRequest();
  const read = useEffectEvent(async () => {
    // Asked again after the await, so an answer that is no longer wanted neither replaces the
    // templates nor calls `onUnreadable`.
    const isWanted = begin();
    const answer = await getFirmIntakeTemplates().catch(() => refuse('storage_error'));
    if (!isWanted()) return;
    // The state is not reset before a new read, so the old templates stay visible until the answer
    // arrives.
    setTemplates(answer.ok ? answer.value : 'unreadable');
    if (!answer.ok) onUnreadable?.();
  });
  useEffect(() => {
    read();
  }, []);
  useIntakeTemplatesUpdated(() => read());
  return templates;
}
