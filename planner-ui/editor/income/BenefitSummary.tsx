import { Link } from 'react-router';
import type { SocialSecurityIncome } from '#engine/model/plan.ts';
import { projectionStartYear } from '#engine/projection/projectionStartYear.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import { ageText } from '../../explain/claimAgeTexts.ts';
import { piaAsOfPlan, resolvePia } from '../../explain/resolvedPia.ts';
import { usePlan } from '../../form/planContext.ts';
import { ReadonlyField } from '../../form/ReadonlyField.tsx';
import { Fields } from '../../kit/Fields.tsx';
import { Notice } from '../../kit/Notice.tsx';
import { leafLabel } from '../../planFields/fieldLabels.ts';
import { usePlanPage } from '../../routes/pages.tsx';

/** Shows a Social Security benefit, which is edited in a section of its own. */
export function BenefitSummary({ stream }: { readonly stream: SocialSecurityIncome }) {
  const { plan } = usePlan();
  const analysis = usePlanPage('social-security-analysis');
  const person = plan.household.people.find(({ id }) => id === stream.personId);
  const asOf = piaAsOfPlan(plan, projectionStartYear(plan, new Date()));
  const piaMonthly = (person && resolvePia(person, stream, asOf).piaMonthly) ?? stream.piaMonthly;
  const source = stream.piaMonthly === null ? 'earnings record' : 'quick PIA';
  return (
    <>
      {!person && (
        <Notice kind="warn">
          This benefit belongs to a person who is no longer in the household, so the plan cannot be
          stored until it is removed here (Remove, above) or the person is added back on the{' '}
          <Link to="../household">Household</Link> page.
        </Notice>
      )}
      <Fields>
        <ReadonlyField label="Person" value={person?.name ?? '—'} />
        <ReadonlyField
          label={leafLabel('piaMonthly')}
          value={piaMonthly === null ? 'Not set' : `${fmtMoney(piaMonthly)} (${source})`}
        />
        <ReadonlyField
          label="Claim age"
          value={ageText(stream.claimAge.years, stream.claimAge.months)}
        />
      </Fields>
      {person && (
        <p>
          The benefit and claim age are edited on the{' '}
          <Link to="../social-security">Social Security</Link> step, so the earnings-derived benefit
          stays in one place
          {analysis && (
            <>
              ; the <Link to="../social-security-analysis">Social Security analysis</Link> can apply
              the top-ranked claim age for the objective you pick there
            </>
          )}
          . Remove, above, deletes this benefit from the plan, the same as Remove on that step.
        </p>
      )}
    </>
  );
}
