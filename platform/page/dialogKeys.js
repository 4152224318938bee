// Runs ahead of the pages of the platform's own dialogs, which have no scripts themselves.

addEventListener('keydown', (event) => {
  if (event.key !== 'Escape') return;
  // The browser takes the key as a wish to stop loading, and would stop this very request.
  event.preventDefault();
  location.replace('/?cancel');
});
