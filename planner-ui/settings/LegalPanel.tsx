import { useRef, useState } from 'react';
import { Link } from 'react-router';
import { KestrixModal } from '../dialogs/adviserDialogs.tsx';
import { DialogActions } from '../dialogs/Modal.tsx';
import { Button } from '../kit/Button.tsx';
import { Card } from '../kit/Card.tsx';
import { ScrollRegion } from '../kit/ScrollRegion.tsx';
import styles from './LegalPanel.module.css';

interface LegalDocument {
  readonly title: string;
  readonly text: string;
}

const DOCUMENTS = [
  { title: 'End User License Agreement', address: '/END-USER-LICENSE-AGREEMENT.txt' },
  { title: 'Third-party notices', address: '/THIRD-PARTY-NOTICES.txt' },
] as const;

export function LegalPanel({ appVersion }: { readonly appVersion: string }) {
  const [shown, setShown] = useState<LegalDocument | null>(null);
  const close = useRef<HTMLButtonElement>(null);
  const open = async ({ title, address }: (typeof DOCUMENTS)[number]) => {
    const answer = await fetch(address).catch(() => null);
    const text = answer?.ok ? await answer.text() : 'This document is missing from the program.';
    setShown({ title, text });
  };
  return (
    <Card title="Legal & about">
      <p>Corvanta Kestrix v{appVersion}</p>
      <ul className={styles['documents']}>
        {DOCUMENTS.map((document) => (
          <li key={document.title}>
            <Button small onClick={() => open(document)}>
              {document.title}
            </Button>
          </li>
        ))}
        <li>
          <Link to="/disclaimer">Disclaimer & data sources</Link>
        </li>
      </ul>
      <p className={styles['hint']}>You use the program under its End User License Agreement.</p>
      {shown && (
        <KestrixModal
          label={shown.title}
          width={720}
          initialFocus={close}
          onClose={() => setShown(null)}
        >
          <h2>{shown.title}</h2>
          <ScrollRegion label={shown.title}>
            <pre className={styles['text']}>{shown.text}</pre>
          </ScrollRegion>
          <DialogActions>
            <Button kind="main" ref={close} onClick={() => setShown(null)}>
              Close
            </Button>
          </DialogActions>
        </KestrixModal>
      )}
    </Card>
  );
}
