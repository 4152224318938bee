/** The version of `package.json`, put in by the build. */
declare const __APP_VERSION__: string;

interface Window {
  /** Absent in a plain browser and in the window that a client sees. */
  readonly desktop?: import('#window-bridge/desktopApi.ts').DesktopApi;
  /** Only in the window that a client sees. */
  readonly clientPresentation?: import('#window-bridge/presentationApi.ts').ClientPresentationApi;
}
