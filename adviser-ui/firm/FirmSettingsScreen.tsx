import { useEffect, useState } from 'react';
import { type Refusal, refuse } from '#archive-parser/records/answers.ts';
import type { FirmProfile } from '#archive-parser/records/firm/firmProfileRules.ts';
import { Card } from '#planner-ui/kit/Card.tsx';
import { NoticeBar } from '#planner-ui/kit/NoticeBar.tsx';
import type { SitePageProps } from '#planner-ui/routes/pageRecord.ts';
import { AnnualReviewTemplatesPanel } from '../annual-review/AnnualReviewTemplatesPanel.tsx';
import { clientLibrary } from '../library/clientLibrary.ts';
import { AuditLedgerSection } from './AuditLedgerSection.tsx';
import { FirmIntakeTemplatesPanel } from './FirmIntakeTemplatesPanel.tsx';
import { FirmProfileForm } from './FirmProfileForm.tsx';
import styles from './FirmSettingsScreen.module.css';
import { HouseholdMapStencilsPanel } from './HouseholdMapStencilsPanel.tsx';
import { ReportPreview } from './ReportPreview.tsx';
import { announceFirmProfile } from './useFirmProfile.ts';

const NO_FIRM: FirmProfile = { name: '' };

/**
 * The firm's settings: its identity on reports, its templates and stencils, and the audit ledger.
 */
export function FirmSettingsScreen({ desktop }: Partial<Pick<SitePageProps, 'desktop'>>) {
  /** The profile as edited on the screen. Null until it is read, and if it cannot be read. */
  const [profile, setProfile] = useState<FirmProfile | null>(null);
  const [isUnreadable, setUnreadable] = useState(false);
  const [notice, setNotice] = useState<string | null>(null);

  useEffect(() => {
    readStored().then((stored) => {
      if (stored.ok) setProfile(stored.value ?? NO_FIRM);
      else setUnreadable(true);
    });
  }, []);

  async function persistProfile(
    next: FirmProfile,
    successNotice: string,
    applyResult: (stored: FirmProfile) => void = setProfile,
  ): Promise<void> {
    const saved = await clientLibrary()
      .setFirmProfile(next)
      .catch(() => refuse('storage_error'));
    setNotice(saved.ok ? successNotice : refusalText(saved));
    if (!saved.ok) return;
    applyResult(saved.value);
    announceFirmProfile();
  }

  /**
   * Takes the packet out of the profile as it was last saved, so that unsaved edits are neither
   * saved nor lost.
   */
  async function clearDefaultPacket(): Promise<void> {
    const stored = await readStored();
    if (!stored.ok || !stored.value?.defaultPacket) return;
    await persistProfile(
      withoutDefaultPacket(stored.value),
      'Firm default packet cleared. New plans start from the built-in client preset.',
      () => setProfile((shown) => shown && withoutDefaultPacket(shown)),
    );
  }

  if (!profile && !isUnreadable) return null;
  return (
    <main className={styles['page']}>
      <header className={styles['head']}>
        <h1>Firm settings</h1>
        <NoticeBar notice={notice} onDismiss={() => setNotice(null)} />
      </header>
      <p className={styles['hint']}>
        Your firm identity appears on every downloaded report and client packet — it never changes
        the numbers, only the letterhead.
      </p>
      {profile ? (
        <div className={styles['identity']}>
          <FirmProfileForm
            profile={profile}
            onChange={setProfile}
            onSave={(next) =>
              persistProfile(
                next,
                'Firm profile saved. Downloaded reports now carry your branding.',
              )
            }
            onClearDefaultPacket={clearDefaultPacket}
            tell={setNotice}
          />
          <ReportPreview profile={profile} />
        </div>
      ) : (
        <Card title="Your firm profile could not be read">
          <p>
            The saved firm identity is still on disk — it just could not be read on this machine
            right now, so it is not shown and saving is paused. Reopen Corvanta Kestrix and try
            again; nothing here has changed.
          </p>
        </Card>
      )}
      {desktop && (
        <>
          <FirmIntakeTemplatesPanel library={desktop.library} onNotice={setNotice} />
          <AnnualReviewTemplatesPanel reviews={desktop.annualReviews} onNotice={setNotice} />
          <HouseholdMapStencilsPanel library={desktop.library} onNotice={setNotice} />
          <AuditLedgerSection desktop={desktop} />
        </>
      )}
    </main>
  );
}

function readStored() {
  return clientLibrary()
    .getFirmProfile()
    .catch(() => refuse('storage_error'));
}

function withoutDefaultPacket({ defaultPacket: _, ...others }: FirmProfile): FirmProfile {
  return others;
}

function refusalText({ reason }: Refusal): string {
  return reason === 'invalid_input'
    ? 'Could not save — check the firm name (required) and that the logo is a PNG/JPEG/WebP under 500 KB.'
    : `Could not save (${reason}).`;
}
