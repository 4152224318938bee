import { useState } from 'react';
import { Link, useSearchParams } from 'react-router';
import { Button } from '#planner-ui/kit/Button.tsx';
import { Card } from '#planner-ui/kit/Card.tsx';
import { Notice } from '#planner-ui/kit/Notice.tsx';
import { NoticeBar } from '#planner-ui/kit/NoticeBar.tsx';
import { useOpenInAddress } from '#planner-ui/kit/useOpenInAddress.ts';
import type { SitePageProps } from '#planner-ui/routes/pageRecord.ts';
import { SettingsFrame } from '#planner-ui/settings/SettingsFrame.tsx';
import type { ConnectorCatalogView } from '#window-bridge/integrationsApi.ts';
import { useClients } from '../library/useClients.ts';
import { SETTINGS_TOPICS } from '../settings/settingsTopics.ts';
import { ConnectorCard } from './ConnectorCard.tsx';
import { connectorStoreStateManualPath, connectorStoreStateNotice } from './connectorTexts.ts';
import styles from './IntegrationsScreen.module.css';
import { CONNECTION_KEY } from './integrationsAddress.ts';
import { useCatalog } from './useCatalog.ts';
import type { IntegrationsDesktop } from './useConnectionData.ts';
import { answered } from './useConnectorOperations.ts';

/** Shows the connections between clients and CRMs. */
export function IntegrationsScreen({ desktop }: Pick<SitePageProps, 'desktop'>) {
  return (
    <SettingsFrame topics={SETTINGS_TOPICS} current="integrations">
      <div className={styles['page']}>{desktop && <Integrations desktop={desktop} />}</div>
    </SettingsFrame>
  );
}

function Integrations({ desktop }: { readonly desktop: IntegrationsDesktop }) {
  const [notice, setNotice] = useState<string | null>(null);
  const clients = useClients(desktop.library, setNotice);
  const { catalog, isUnreadable, reload } = useCatalog(desktop.integrations);
  const [query, setQuery] = useSearchParams();
  const [openId, openConnection] = useOpenInAddress(query.get(CONNECTION_KEY), (connectionId) =>
    setQuery(connectionId === null ? {} : { [CONNECTION_KEY]: connectionId }, { replace: true }),
  );
  return (
    <>
      <header className={styles['head']}>
        <h1>Integrations</h1>
        <Link to="/settings">Back to Settings</Link>
        <Button small onClick={async () => setNotice(await exportDiagnostics(desktop))}>
          Export diagnostics
        </Button>
      </header>
      <NoticeBar notice={notice} onDismiss={() => setNotice(null)} />
      {catalog && <StoreNotice state={catalog.healthStoreState} />}
      {isUnreadable && (
        <Notice
          kind="bad"
          action={
            <Button small onClick={reload}>
              Try again
            </Button>
          }
        >
          The connections could not be read.
        </Notice>
      )}
      {catalog?.connectors.length === 0 && <Card title="No connectors are registered." />}
      {clients &&
        catalog?.connectors.map((connector) => (
          <ConnectorCard
            key={connector.descriptor.id}
            connector={connector}
            clients={clients}
            desktop={desktop}
            reload={reload}
            openId={openId}
            openConnection={openConnection}
          />
        ))}
    </>
  );
}

function StoreNotice({ state }: { readonly state: ConnectorCatalogView['healthStoreState'] }) {
  return (
    state !== 'ok' && (
      <Notice kind="warn" action={<Link to="/">Client library</Link>}>
        <strong>{connectorStoreStateNotice(state)}</strong> {connectorStoreStateManualPath()}
      </Notice>
    )
  );
}

async function exportDiagnostics({
  integrations,
  exportDataFile,
}: IntegrationsDesktop): Promise<string> {
  const saved = await answered(
    integrations.getDiagnosticsExport().then(({ content, suggestedName }) =>
      exportDataFile(content, {
        suggestedName,
        filterName: 'Corvanta integration diagnostics',
        extensions: ['json'],
      }),
    ),
  );
  if (saved.ok) return `Saved ${saved.name}.`;
  const matter = saved.reason === 'canceled' ? 'was canceled' : `failed (${saved.reason})`;
  return `Diagnostics export ${matter}. You can continue manually.`;
}
