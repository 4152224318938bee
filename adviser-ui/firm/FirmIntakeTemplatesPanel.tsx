import type { FirmIntakeTemplate } from '#archive-parser/records/firm/intakeTemplateRules.ts';
import { MAX_FIRM_TEMPLATES } from '#archive-parser/records/recordLimits.ts';
import { useModalPrompt } from '#planner-ui/dialogs/useModalPrompt.ts';
import { addAndFocus } from '#planner-ui/kit/addAndFocus.ts';
import { Button } from '#planner-ui/kit/Button.tsx';
import { Card } from '#planner-ui/kit/Card.tsx';
import { EmptyState } from '#planner-ui/kit/EmptyState.tsx';
import { Notice } from '#planner-ui/kit/Notice.tsx';
import { RecordList } from '#planner-ui/kit/RecordList.tsx';
import type { LibraryApi } from '#window-bridge/library/libraryApi.ts';
import { DeletionQuestion } from './DeletionQuestion.tsx';
import firmPanel from './FirmPanel.module.css';
import { IntakeTemplateRecord, newField } from './IntakeTemplateRecord.tsx';
import { firstTemplateProblem } from './intakeTemplateProblems.ts';
import { useIntakeTemplates } from './useIntakeTemplates.ts';

interface FirmIntakeTemplatesPanelProps {
  readonly library: LibraryApi;
  readonly onNotice: (notice: string) => void;
}

/** Edits the firm's intake templates: which fields it asks clients for, by service model. */
export function FirmIntakeTemplatesPanel({ library, onNotice }: FirmIntakeTemplatesPanelProps) {
  const { templates, setTemplates, isRead, unreadReason, isBusy, save, remove } =
    useIntakeTemplates(library, onNotice);
  const removal = useModalPrompt<FirmIntakeTemplate, true>();
  const problem = firstTemplateProblem(templates);

  const askToRemove = async (template: FirmIntakeTemplate) => {
    if (await removal.ask(template)) await remove(template);
  };
  return (
    <div className={firmPanel['panel']} aria-busy={!isRead}>
      <Card
        title="Intake templates"
        hint="The household and client fields your firm asks for under each service model, with your own starting values. A template holds firm configuration only — never a client’s data. A default never changes an intake’s draft: it arrives as an unreviewed proposal beside whatever the client’s source said, so it can only reach a plan if someone applies it field by field."
      >
        {unreadReason && (
          <div role="status">
            <Notice kind="bad">
              {unreadReason === 'corrupted'
                ? 'Your firm’s intake templates could not be read on this machine — the stored copy is damaged, or it was written by a newer version of Corvanta Kestrix. They are NOT shown below, so this list is empty for that reason and not because you have none. Saving from here replaces the stored copy with whatever is below.'
                : 'Your firm’s intake templates could not be read just now, so they are not shown below. Saving reads them again first, and adds to them whatever is below.'}
            </Notice>
          </div>
        )}
        {isRead && !unreadReason && templates.length === 0 && (
          <EmptyState>
            No intake templates yet. Add one to give every new intake a checklist of what this firm
            needs.
          </EmptyState>
        )}
        {isRead && (
          <fieldset className={firmPanel['fields']} disabled={isBusy}>
            <RecordList path="intake-templates" startsFolded>
              {templates.map((template) => (
                <IntakeTemplateRecord
                  key={template.id}
                  template={template}
                  onChange={(next) =>
                    setTemplates(templates.map((one) => (one === template ? next : one)))
                  }
                  onRemove={() => askToRemove(template)}
                />
              ))}
            </RecordList>
          </fieldset>
        )}
        <p role="status" className={firmPanel['problem']}>
          {problem}
        </p>
        <div className={firmPanel['add']}>
          <Button
            isWorking={!isRead || isBusy}
            disabled={templates.length >= MAX_FIRM_TEMPLATES}
            onClick={() => addAndFocus(() => setTemplates([...templates, newTemplate()]))}
          >
            Add template
          </Button>
          <Button
            kind="main"
            working="Saving…"
            isWorking={isBusy}
            disabled={!isRead || problem !== null}
            onClick={save}
          >
            Save intake templates
          </Button>
        </div>
      </Card>
      <DeletionQuestion
        removal={removal}
        title="Delete intake template"
        label="Confirm delete"
        noun="template"
      >
        Intakes already opened under it keep the name they recorded, but no new intake can use it.
        Unsaved edits to your other templates are discarded.
      </DeletionQuestion>
    </div>
  );
}

const newTemplate = (): FirmIntakeTemplate => ({
  id: crypto.randomUUID(),
  name: '',
  serviceModel: '',
  fields: [newField()],
});
