// Runs in the platform's own unseen page and tells the desktop process what only pages get to know.

(() => {
  const tell = (news) => globalThis.tellPlatform(JSON.stringify(news));

  async function watchPresence() {
    const detector = new IdleDetector();
    detector.addEventListener('change', () => {
      const isPresent = detector.userState === 'active';
      tell({ kind: 'presence', isPresent, isScreenLocked: detector.screenState === 'locked' });
    });
    // The shortest time that browsers allow; `idleTime.ts` counts with it.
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
    // One may have changed before anybody watched.
    tellDisplays();
  }

  watchPresence();
  watchDisplays();
})();
