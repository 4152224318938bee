import { ButtonLink } from '#planner-ui/kit/Button.tsx';
import { Card } from '#planner-ui/kit/Card.tsx';
import { usePages } from '#planner-ui/routes/pages.tsx';
import { STEP_TITLES } from './offboardingTexts.ts';
import { page } from './page.ts';

/** The way from the settings to where clients are removed, if this computer has a library. */
export function OffboardingCard() {
  const { site } = usePages();
  if (!site.some(({ address }) => address === page.address)) return null;
  return (
    <Card
      title={STEP_TITLES.choice}
      action={<ButtonLink to={page.address}>Choose what to remove</ButtonLink>}
    >
      <p>For a client who leaves, or a firm that closes. Nothing goes before it was exported.</p>
    </Card>
  );
}
