import { ButtonLink } from '#planner-ui/kit/Button.tsx';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import styles from './IntakeReview.module.css';
import { IntakeReview } from './IntakeReview.tsx';
import { useIntakeSession } from './useIntakeSession.ts';

interface IntakeReviewScreenProps {
  readonly sessionId: string;
  readonly desktop: DesktopApi;
}

/** Loads one intake and shows its review. */
export function IntakeReviewScreen({ sessionId, desktop }: IntakeReviewScreenProps) {
  const intake = useIntakeSession(sessionId, desktop.intake);
  const { session, loadError } = intake;
  if (session) return <IntakeReview session={session} intake={intake} desktop={desktop} />;
  return (
    <main className={styles['alone']}>
      {loadError === null ? (
        <p role="status">Loading intake session…</p>
      ) : (
        <>
          <h1>Intake review</h1>
          <p role="alert">{loadError}</p>
          <ButtonLink to="/intake">Back to queue</ButtonLink>
        </>
      )}
    </main>
  );
}
