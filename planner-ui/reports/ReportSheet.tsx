import type { CSSProperties, ReactNode } from 'react';
import { type ReportBranding, soundBranding } from './reportBranding.tsx';
import './report.css';

interface ReportSheetProps {
  /** Whose sheet it is. Null: no firm's, so there is nothing above its title. */
  readonly letterhead: ReportBranding | null;
  /** Its last words. */
  readonly footerNote?: string | null | undefined;
  readonly children: ReactNode;
}

/** What is handed to clients on paper, below the firm's name and in its colour. */
export function ReportSheet({ letterhead, footerNote, children }: ReportSheetProps) {
  const firm = letterhead && soundBranding(letterhead);
  return (
    <article
      className="report-sheet"
      {...(firm && { style: { '--report-accent': firm.accentColor } as CSSProperties })}
    >
      {firm && (
        <div className="report-letterhead">
          {firm.logoDataUri && (
            // The name stands beside it, and need not be read out twice.
            <img
              src={firm.logoDataUri}
              alt={firm.logoAlt === firm.productName ? '' : firm.logoAlt}
            />
          )}
          <p>{firm.productName}</p>
        </div>
      )}
      {children}
      {footerNote?.trim() && <p className="report-footnote">{footerNote}</p>}
    </article>
  );
}
