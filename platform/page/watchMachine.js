// Runs in the platform's own hidden page, and reports to the desktop process what only pages can
// find out.

(() => {
  const tell = (news) => globalThis.tellPlatform(JSON.stringify(news));

  async function watchPresence() {
    const detector = new IdleDetector();
    detector.addEventListener('change', () => {
      const isPresent = detector.userState === 'active';
      tell({ kind: 'presence', isPresent, isScreenLocked: detector.screenState === 'locked' });
    });
    // The shortest time that browsers allow. `PRESENCE_MS` in `idleTime.ts` is the same time.
    await detector.start({ threshold: 60_000 });
  }

  async function watchDisplays() {
    const details = await getScreenDetails();
    const watched = new Set();
    const tellDisplays = () => tell({ kind: 'displays' });
    const watchNew = () => {
      for (const screen of details.screens) {
        if (!watched.has(screen)) screen.addEventListener('change', tellDisplays);
        watched.add(screen);
      }
    };
    details.addEventListener('screenschange', () => {
      watchNew();
      tellDisplays();
    });
    watchNew();
    // A display may have changed before the listeners were there.
    tellDisplays();
  }

  watchPresence();
  watchDisplays();
})();
