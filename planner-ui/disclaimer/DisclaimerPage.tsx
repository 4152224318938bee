import type { ReactNode } from 'react';
import { Link } from 'react-router';
import { PARAMETER_DATA_AS_OF, PARAMETER_DATA_BASIS } from '#engine/params/dataEdition.ts';
import { Card } from '../kit/Card.tsx';
import { ProvenancePanel } from '../learn/ProvenancePanel.tsx';
import { usePlannerEdition } from '../shell/edition.tsx';
import styles from './DisclaimerPage.module.css';

/** What the planner is and is not, and how far its figures can be trusted. */
export function DisclaimerPage() {
  const { disclaimerDataSection, disclaimerLicenseSection } = usePlannerEdition();
  return (
    <div className={styles['page']}>
      <h1>Disclaimer</h1>
      <p>Please read this page before you rely on anything that Corvanta shows.</p>
      <Card title="Educational use only">
        <p>
          Corvanta is an educational modeling tool. It gives no tax, legal, investment, accounting,
          insurance or medical advice, and using it creates no adviser–client relationship.
          Decisions with real consequences belong with qualified professionals who know your
          situation.
        </p>
      </Card>
      <Card title="Models are simplifications">
        <ul>
          <li>Projections depend entirely on what is entered and assumed.</li>
          <li>
            Monte Carlo success rates are statistics about a simplified model, not the chances of a
            life.
          </li>
          <li>
            The tax engine covers the common federal rules: brackets, the taxation of Social
            Security, the stacking of capital gains, required distributions, the Medicare income
            surcharge and marketplace premium credits. For each state it covers the brackets, the
            standard deduction, the treatment of Social Security and the major retirement-income
            exclusions, with a flat rate that can take their place. All of it is at planning
            precision: credits, local taxes and income-tested exclusions are simplified or left out.
          </li>
          <li>
            Life expectancies are statistics of the whole population with coarse adjustments for how
            someone lives.
          </li>
          <li>The market history behind the historical models is approximate.</li>
        </ul>
      </Card>
      <Card title="Rules change">
        <p>
          Tax law, limits, premiums, subsidies and Social Security rules change often. The figures
          are kept up to date as well as we can; verify a number that matters with the agency that
          publishes it.
        </p>
        <p>
          <strong>Tax data as of {PARAMETER_DATA_AS_OF}</strong>, reflecting {PARAMETER_DATA_BASIS}.
          How later years are handled stands above the tables below; amounts that a statute fixes
          without indexing stay as set.
        </p>
      </Card>
      <Card title="Where the numbers come from">
        <p>
          These are the defaults that the engine applies, summarized at planning precision, each
          with its source. Read also <Link to="/how-tested">How Corvanta is tested</Link>.
        </p>
        <ProvenancePanel />
      </Card>
      {disclaimerDataSection ?? <DataSection />}
      <Card title="No warranty">
        <p>
          The software is provided as is, without warranty of any kind, express or implied. Its
          calculations may contain errors. You bear the responsibility for the decisions that you
          make with it.
        </p>
      </Card>
      {disclaimerLicenseSection ?? <LicenseSection />}
    </div>
  );
}

function DataSection(): ReactNode {
  return (
    <Card title="Your data stays with you">
      <p>
        Nothing is stored on a server, and there are no accounts. What you enter stays in this
        browser's storage and is never transmitted. Nobody can bring it back once it is lost:
        clearing the browser's data, changing to another device or the "Clear all data" button
        erases it. A plan backup, downloaded from the planner home, keeps your plans or moves them.
      </p>
    </Card>
  );
}

function LicenseSection(): ReactNode {
  return (
    <Card title="Software license & third-party notices">
      <p>
        Corvanta Kestrix is licensed, not sold, under its{' '}
        <a href="/END-USER-LICENSE-AGREEMENT.txt" target="_blank" rel="noopener">
          End User License Agreement
        </a>
        . It uses open-source packages, each under its own license.{' '}
        <a href="/THIRD-PARTY-NOTICES.txt" target="_blank" rel="noopener">
          Read the full notices
        </a>
        .
      </p>
    </Card>
  );
}
