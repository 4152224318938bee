import { useState } from 'react';
import { Button } from '#planner-ui/kit/Button.tsx';
import { Card, CardActions, CardPart } from '#planner-ui/kit/Card.tsx';
import { Facts } from '#planner-ui/kit/Facts.tsx';
import { Notice } from '#planner-ui/kit/Notice.tsx';
import type { OffboardingPreview } from '#window-bridge/library/offboardingApi.ts';
import styles from './OffboardingScreen.module.css';
import {
  countsThatGo,
  countText,
  residueTexts,
  STEP_TITLES,
  storeName,
  totalText,
} from './offboardingTexts.ts';
import type { StepProps } from './stepProps.ts';
import { TypedText } from './TypedText.tsx';

interface PreviewStepProps extends StepProps {
  readonly preview: OffboardingPreview;
}

/**
 * The second step: shows what would be deleted and what would stay, then makes the export that the
 * next step requires.
 */
export function PreviewStep({ preview, offboarding, said }: PreviewStepProps) {
  const { firmName, way, startExport, isBusy } = offboarding;
  const [typed, setTyped] = useState('');
  const { scope, clientBoundCounts, firmLevelRemaining } = preview;
  const ofFirm = firmLevelRemaining.filter(({ present }) => present);
  return (
    <Card title={STEP_TITLES.preview} answer={totalText(preview)}>
      <Facts
        items={countsThatGo(clientBoundCounts).map(([storeId, count]) => ({
          term: storeName(storeId),
          value: countText(count),
        }))}
      />
      {ofFirm.length > 0 && (
        <CardPart title={scope.kind === 'client' ? 'What stays' : 'What goes with it'}>
          <p>{ofFirm.map(({ storeId }) => storeName(storeId)).join(' · ')}</p>
        </CardPart>
      )}
      <CardPart title="Outside the library">
        <ul className={styles['list']}>
          {residueTexts(preview, way.backupFolder).map((text) => (
            <li key={text}>{text}</li>
          ))}
        </ul>
      </CardPart>
      <CardPart title="First, an export">
        <Notice kind="warn">
          <strong>The export is not encrypted.</strong> It holds the whole library, and whoever has
          the file can read every client.
        </Notice>
        <form
          className={styles['form']}
          onSubmit={(event) => {
            event.preventDefault();
            if (!isBusy) startExport(typed);
          }}
        >
          <TypedText
            label="Type the name of your firm:"
            text={firmName}
            value={typed}
            onType={setTyped}
          />
          {said}
          <CardActions>
            <Button type="submit" kind="main" working="Exporting…" isWorking={isBusy}>
              Export and continue
            </Button>
          </CardActions>
        </form>
      </CardPart>
    </Card>
  );
}
