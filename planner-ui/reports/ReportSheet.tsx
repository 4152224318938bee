import type { CSSProperties, ReactNode } from 'react';
import { type ReportBranding, soundBranding } from './reportBranding.tsx';
import './report.css';

interface ReportSheetProps {
  /** The firm whose sheet it is. If null, nothing stands above the sheet's title. */
  readonly letterhead: ReportBranding | null;
  /** Shown at the end of the sheet. */
  readonly footerNote?: string | null | undefined;
  readonly children: ReactNode;
}

/**
 * A document for paper. With a `letterhead`, it has the firm's name at its top and the firm's
 * color.
 */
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
            // The name stands beside the logo, so it must not be read out twice.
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
