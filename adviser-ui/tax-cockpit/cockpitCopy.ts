/** Texts that the cockpit uses in several places, or to which the user agrees. */
export const COCKPIT_COPY = {
  depletionNeutral: 'No verdict: in one of the plans money does not run out.',
  adoptChecklist:
    'The action goes on a sealed checklist, together with the figures of this build. Later changes of the plan leave them as they are.',
} as const;
