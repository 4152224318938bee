import { useNavigate } from 'react-router';
import { useDialogs } from '#planner-ui/dialogs/plannerDialogs.tsx';
import { Button } from '#planner-ui/kit/Button.tsx';
import type { OpenBatch } from './useMigrationBatch.ts';

export function DeleteBatch({ open }: { readonly open: OpenBatch }) {
  const navigate = useNavigate();
  const { confirm, dialogs } = useDialogs();
  const remove = async () => {
    const isSure = await confirm({
      title: 'Delete this batch?',
      body: 'Who has agreed and who was excluded is forgotten. Intakes, plans and their history stay as they are.',
      confirmLabel: 'Delete batch',
      danger: true,
    });
    if (isSure) open.remove(() => navigate('/intake/migrations'));
  };
  return (
    <>
      <Button kind="quiet" small onClick={remove}>
        Delete batch…
      </Button>
      {dialogs}
    </>
  );
}
