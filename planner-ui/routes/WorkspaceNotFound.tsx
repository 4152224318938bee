import { useParams } from 'react-router';
import { ButtonLink } from '../kit/Button.tsx';
import { Card } from '../kit/Card.tsx';
import { usePages, usePlanPage } from './pages.tsx';
import { siteLevelEscapeOf } from './siteLevelEscape.ts';
import styles from './WorkspaceNotFound.module.css';

/** Shown at an address under a plan that names none of its sections. The plan stays open. */
export function WorkspaceNotFound() {
  const { planId, '*': splat = '' } = useParams();
  const meant = siteLevelEscapeOf(splat, usePages().site);
  const results = usePlanPage('results');
  return (
    <Card title="This plan has no such section">
      <p>
        {meant
          ? `${meant.title} is not a section of this plan; it has its own page outside the plan workspace.`
          : 'The address names a section that is not part of the planner. Every section is listed in the rail; Household is the first.'}
      </p>
      <div className={styles['actions']}>
        {meant && (
          <ButtonLink kind="main" to={meant.address}>
            Go to {meant.title}
          </ButtonLink>
        )}
        <ButtonLink kind={meant ? 'plain' : 'main'} to={`/plan/${planId}/household`}>
          Go to Household
        </ButtonLink>
        {results && <ButtonLink to={`/plan/${planId}/results`}>Go to Results</ButtonLink>}
      </div>
    </Card>
  );
}
