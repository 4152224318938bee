// Runs ahead of the pages of the platform's own dialogs, which have no scripts themselves.

addEventListener('DOMContentLoaded', () => {
  const field = document.querySelector('input[autofocus]');
  if (field instanceof HTMLInputElement) {
    field.focus();
    // Whoever types gives the file another name, and keeps its ending.
    field.setSelectionRange(0, /(\.\w+)?$/.exec(field.value)?.index ?? 0);
  } else if (!document.querySelector('[autofocus]')) {
    document.querySelector('li button')?.focus();
  }
});

addEventListener('keydown', (event) => {
  if (event.key === 'Escape') {
    // The browser takes the key as a wish to stop loading, and would stop this very request.
    event.preventDefault();
    location.replace('/?cancel');
  } else if (event.key === 'ArrowDown' || event.key === 'ArrowUp') {
    const entries = [...document.querySelectorAll('li button')];
    const now = entries.indexOf(document.activeElement);
    const next = entries[event.key === 'ArrowDown' ? now + 1 : now - 1];
    if (!next) return;
    event.preventDefault();
    next.focus();
  }
});
