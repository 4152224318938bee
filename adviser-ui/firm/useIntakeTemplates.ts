import { useEffect, useEffectEvent, useState } from 'react';
import { type RefusalReason, refuse } from '#archive-parser/records/answers.ts';
import type { FirmIntakeTemplate } from '#archive-parser/records/firm/intakeTemplateRules.ts';
import type { LibraryApi } from '#window-bridge/library/libraryApi.ts';
import { announceIntakeTemplates } from './intakeTemplatesUpdated.ts';

type Templates = readonly FirmIntakeTemplate[];

/** The firm's intake templates as edited on the screen. Saving stores all of them together. */
export function useIntakeTemplates(library: LibraryApi, tell: (notice: string) => void) {
  const [templates, setTemplates] = useState<Templates>([]);
  const [isRead, setRead] = useState(false);
  /**
   * The reason why the stored templates could not be read, while the panel says so. Otherwise null.
   */
  const [unreadReason, setUnreadReason] = useState<RefusalReason | null>(null);
  /**
   * Disables the fields while templates are saved or deleted: the stored list then replaces the one
   * on the screen, and what was typed meanwhile would be lost.
   */
  const [isBusy, setBusy] = useState(false);

  const readStored = () => library.getFirmIntakeTemplates().catch(() => refuse('storage_error'));
  const readFirst = useEffectEvent(async () => {
    const stored = await readStored();
    if (stored.ok) setTemplates(stored.value);
    else setUnreadReason(stored.reason);
    setRead(true);
  });
  useEffect(() => {
    readFirst();
  }, []);

  async function persist(next: Templates, notice: string): Promise<void> {
    const stored = await library.setFirmIntakeTemplates(next).catch(() => refuse('storage_error'));
    if (!stored.ok) return tell(saveRefusal(stored.reason));
    setTemplates(stored.value);
    setUnreadReason(null);
    tell(notice);
    announceIntakeTemplates();
  }

  async function save(): Promise<void> {
    // Templates that are damaged or from a newer version cannot be read here, so the new ones
    // replace them, as the notice on the page says. After any other failure the stored templates
    // are kept.
    if (unreadReason === null || unreadReason === 'corrupted') return persist(templates, SAVED);
    const stored = await readStored();
    if (!stored.ok) {
      setUnreadReason(stored.reason);
      return tell(readRefusal(stored.reason));
    }
    const unseen = stored.value.filter(({ id }) => !templates.some((shown) => shown.id === id));
    await persist([...unseen, ...templates], SAVED);
  }

  async function remove({ id }: FirmIntakeTemplate): Promise<void> {
    const stored = await readStored();
    if (stored.ok) {
      const others = stored.value.filter((template) => template.id !== id);
      return persist(
        others,
        'Intake template deleted. Unsaved edits to the other templates were discarded.',
      );
    }
    if (stored.reason === 'corrupted') setUnreadReason(stored.reason);
    tell(
      stored.reason === 'corrupted'
        ? 'The saved intake templates could not be read, so there is nothing to delete FROM — deleting one would replace the stored copy with this form’s contents. Use Save intake templates if that is what you want.'
        : readRefusal(stored.reason),
    );
  }

  const alone = async (work: Promise<void>) => {
    setBusy(true);
    await work.finally(() => setBusy(false));
  };
  return {
    templates,
    setTemplates,
    isRead,
    unreadReason,
    isBusy,
    save: () => alone(save()),
    remove: (template: FirmIntakeTemplate) => alone(remove(template)),
  };
}

const SAVED = 'Intake templates saved.';

const readRefusal = (reason: RefusalReason): string =>
  `Could not read the saved intake templates (${reason}).`;

const saveRefusal = (reason: RefusalReason): string =>
  reason === 'invalid_input'
    ? 'Could not save the intake templates — check that every template has a name and every field a label and a plan field name.'
    : `Could not save the intake templates (${reason}).`;
