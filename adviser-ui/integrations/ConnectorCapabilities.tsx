import type {
  CapabilityDirection,
  ConnectorDescriptor,
  ConnectorLimitation,
  FieldCapability,
  GroupCapability,
} from '#window-bridge/connectorDescriptor.ts';
import styles from './ConnectorCapabilities.module.css';
import { connectorDirectionLabels, limitationText } from './connectorTexts.ts';

/** What a connector can move, group by group, and its limitations. */
export function ConnectorCapabilities({
  descriptor: { limitations, capabilities },
}: {
  readonly descriptor: ConnectorDescriptor;
}) {
  return (
    <div className={styles['capabilities']}>
      <LimitationList limitations={limitations} />
      {capabilities.map((capability) => (
        <GroupBlock key={capability.group} {...capability} />
      ))}
    </div>
  );
}

function GroupBlock({ group, direction, limitations, fields }: GroupCapability) {
  return (
    <section className={styles['group']} aria-label={group}>
      <h3>{group}</h3>
      <DirectionClaims direction={direction} />
      <LimitationList limitations={limitations} />
      <ul>
        {fields.map((field) => (
          <FieldRow key={field.field} {...field} />
        ))}
      </ul>
    </section>
  );
}

function FieldRow({ field, providerField, direction, limitations }: FieldCapability) {
  return (
    <li>
      <strong>{field}</strong>
      {providerField && <span className={styles['hint']}>{providerField}</span>}
      <DirectionClaims direction={direction} />
      <LimitationList limitations={limitations} />
    </li>
  );
}

function DirectionClaims({ direction }: { readonly direction: CapabilityDirection }) {
  return connectorDirectionLabels(direction).map((label) => <span key={label}>{label}</span>);
}

function LimitationList({ limitations }: { readonly limitations: readonly ConnectorLimitation[] }) {
  return (
    limitations.length > 0 && (
      <div className={styles['limitations']}>
        <span className={styles['hint']}>Limitations</span>
        <ul>
          {limitations.map((limitation) => (
            <li key={limitationText(limitation)}>{limitationText(limitation)}</li>
          ))}
        </ul>
      </div>
    )
  );
}
