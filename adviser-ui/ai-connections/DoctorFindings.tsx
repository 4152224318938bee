import { Button } from '#planner-ui/kit/Button.tsx';
import { StatusPill, type Tone } from '#planner-ui/kit/StatusPill.tsx';
import { type DoctorFinding, doctorRepairLabel } from './connectionTexts.ts';
import styles from './DoctorFindings.module.css';

interface DoctorFindingsProps {
  readonly findings: readonly DoctorFinding[];
  readonly onRepair: (finding: DoctorFinding) => void;
}

/** The findings of the last check, each with a button if it can be repaired here. */
export function DoctorFindings({ findings, onRepair }: DoctorFindingsProps) {
  if (findings.length === 0) return <p>All clear — no problems found with your connections.</p>;
  // Several sessions of one app can have the same finding, which is shown only once.
  const distinct = new Map(findings.map((one) => [`${one.code} ${one.connectionId}`, one]));
  return (
    <ul className={styles['findings']}>
      {[...distinct].map(([key, finding]) => {
        const { severity, message, repair } = finding;
        const label = doctorRepairLabel(finding);
        return (
          <li key={key}>
            <StatusPill tone={TONES[severity]}>{SEVERITIES[severity]}</StatusPill>
            <p>{message}</p>
            {label && (
              <Button
                small
                kind={repair === 'reset-state' ? 'destructive' : 'plain'}
                onClick={() => onRepair(finding)}
              >
                {label}
              </Button>
            )}
          </li>
        );
      })}
    </ul>
  );
}

const SEVERITIES = { error: 'Error', warning: 'Warning', info: 'Info' } as const;
const TONES = { error: 'bad', warning: 'warn', info: 'muted' } as const satisfies Record<
  DoctorFinding['severity'],
  Tone
>;
