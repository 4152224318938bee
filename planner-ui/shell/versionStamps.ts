/** The versions that a result was computed with, or would be computed with now. */
interface VersionStamps {
  readonly appVersion: string;
  readonly engineVersion: string;
  readonly plannerUiVersion: string;
  readonly lawPack: {
    readonly federalPackYear: number;
    readonly statePackYear: number;
    readonly dataAsOf: string;
  };
}

/** "app 0.10.0 · engine 0.6.0 · planner-ui 0.10.0 · law 2026/2025 (June 2026)" */
export function versionStampLine(versions: VersionStamps): string {
  const { appVersion, engineVersion, plannerUiVersion } = versions;
  return `app ${appVersion} · engine ${engineVersion} · planner-ui ${plannerUiVersion} · law ${lawStamp(versions)}`;
}

/**
 * "2026/2025 (June 2026)": the years of the federal and the state figures, and when they were
 * compiled.
 */
export function lawStamp({ lawPack }: Pick<VersionStamps, 'lawPack'>): string {
  return `${lawPack.federalPackYear}/${lawPack.statePackYear} (${lawPack.dataAsOf})`;
}
