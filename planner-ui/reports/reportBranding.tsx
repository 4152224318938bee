import { createContext, type ReactNode, use } from 'react';
import { isCssColor } from './cssColor.ts';

/** How a firm marks its reports. */
export interface ReportBranding {
  readonly productName?: string | undefined;
  readonly accentColor?: string | undefined;
  readonly logoDataUri?: string | undefined;
  readonly logoAlt?: string | undefined;
  readonly footerNote?: string | undefined;
}

const BrandingContext = createContext<ReportBranding | null>(null);

interface ReportBrandingProviderProps {
  readonly branding: ReportBranding | null;
  readonly children: ReactNode;
}

export function ReportBrandingProvider({ branding, children }: ReportBrandingProviderProps) {
  return <BrandingContext value={branding}>{children}</BrandingContext>;
}

/** The firm's branding. Null unless a firm profile has been read. */
export const useReportBranding = (): ReportBranding | null => use(BrandingContext);

const DEFAULT_PRODUCT_NAME = 'Corvanta';
const DEFAULT_ACCENT_COLOR = '#B8860B';
const MAX_COLOR_LENGTH = 64;

/**
 * The branding as it is shown. A missing or unusable name, color or `logoAlt` becomes its default,
 * a logo or footer note becomes null.
 */
export function soundBranding(branding: ReportBranding | null) {
  const productName = branding?.productName?.trim() || DEFAULT_PRODUCT_NAME;
  return {
    productName,
    accentColor: safeCssColor(branding?.accentColor),
    logoDataUri: safeLogoDataUri(branding?.logoDataUri),
    logoAlt: branding?.logoAlt?.trim() || productName,
    footerNote: branding?.footerNote?.trim() || null,
  };
}

/**
 * Returns the color in `value`, or the default if that is not a valid color of up to 64 characters.
 */
export function safeCssColor(value = ''): string {
  const color = value.trim();
  return color.length <= MAX_COLOR_LENGTH && isCssColor(color) ? color : DEFAULT_ACCENT_COLOR;
}

const LOGO = /^data:image\/(?:png|jpeg|gif|webp|svg\+xml|avif);base64,[A-Za-z0-9+/=]+$/;

function safeLogoDataUri(value = ''): string | null {
  const logo = value.trim();
  return LOGO.test(logo) ? logo : null;
}
