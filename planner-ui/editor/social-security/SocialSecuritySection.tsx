import { Link } from 'react-router';
import { Issues } from '../../form/IssueList.tsx';
import { usePlan } from '../../form/planContext.ts';
import { Card, Cards } from '../../kit/Card.tsx';
import { RecordList } from '../../kit/RecordList.tsx';
import { LearnAboutScreen } from '../../learn/LearnAboutScreen.tsx';
import { usePlanPage } from '../../routes/pages.tsx';
import { PersonSsCard } from './PersonSsCard.tsx';
import styles from './SocialSecuritySection.module.css';

export function SocialSecuritySection() {
  const { people } = usePlan().plan.household;
  const analysis = usePlanPage('social-security-analysis');
  return (
    <Cards>
      <Issues section="social-security" />
      <Card title="Social Security">
        <div className={styles['text']}>
          <p className={styles['hint']}>
            Birth dates and planning ages come from the Household form. Here you add each person's
            benefit and a claiming age. Monthly precision, the earnings test, spousal and survivor
            benefits, and an optional trust-fund cut (see Assumptions) are all modeled.
          </p>
          {people.length === 2 && (
            <p>
              For couples, the survivor keeps the larger of the two benefits, so delaying the{' '}
              <em>higher</em> earner's claim protects both lifetimes.
              {analysis &&
                ' The analysis page ranks every claim-age combination on your whole plan using the objective you choose.'}
            </p>
          )}
        </div>
        <RecordList path="household.people.benefits">
          {people.map((person) => (
            <PersonSsCard key={person.id} person={person} />
          ))}
        </RecordList>
        <div className={styles['text']}>
          <p>
            <strong>Claiming early while still working?</strong> The earnings test withholds part of
            the benefit above an annual wage limit before full retirement age, month by month from
            the first month you're entitled, including a spouse's benefit on a working spouse's
            record. Corvanta models that withholding, and from the month you reach full retirement
            age raises the benefit for each month held back, as if you'd claimed that many months
            later. Wages count as whole years spread evenly over their months.
          </p>
          {analysis && (
            <p>
              Not sure when to claim?{' '}
              <Link to="../social-security-analysis">
                Compare claiming ages on the Social Security analysis page →
              </Link>
            </p>
          )}
        </div>
      </Card>
      <LearnAboutScreen />
    </Cards>
  );
}
