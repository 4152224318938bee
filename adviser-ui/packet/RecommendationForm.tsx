import { useState } from 'react';
import type { PacketRecommendation } from '#archive-parser/records/firm/packetConfigRules.ts';
import {
  MAX_FIRM_NAME_CHARS,
  MAX_RECOMMENDATION_BODY_CHARS,
  MAX_RECOMMENDATION_HEADING_CHARS,
  MAX_RECOMMENDATIONS,
} from '#archive-parser/records/recordLimits.ts';
import { TextField } from '#planner-ui/form/TextField.tsx';
import { Button } from '#planner-ui/kit/Button.tsx';
import { LongTextField } from '../annual-review/LongTextField.tsx';

interface RecommendationFormProps {
  /** The author of the recommendation, unless another one is entered. */
  readonly firmName: string;
  /** How many recommendations the packet already has. */
  readonly count: number;
  readonly onAdd: (recommendation: PacketRecommendation) => void;
  readonly tell: (notice: string) => void;
}

export function RecommendationForm({ firmName, count, onAdd, tell }: RecommendationFormProps) {
  const [heading, setHeading] = useState('');
  const [body, setBody] = useState('');
  const [author, setAuthor] = useState<string | null>(null);
  const authoredBy = author ?? firmName;

  function add(): void {
    const texts = { heading: heading.trim(), body: body.trim(), authoredBy: authoredBy.trim() };
    if (Object.values(texts).includes('')) {
      tell('Advisor recommendations need a heading, body, and author.');
      return;
    }
    onAdd({ ...texts, adoptedAtIso: new Date().toISOString() });
    setHeading('');
    setBody('');
  }

  if (count >= MAX_RECOMMENDATIONS) {
    return <p>A packet holds {MAX_RECOMMENDATIONS} recommendations. Remove one to add another.</p>;
  }
  return (
    <>
      <TextField
        label="Heading"
        maxLength={MAX_RECOMMENDATION_HEADING_CHARS}
        value={heading}
        onCommit={setHeading}
      />
      <LongTextField
        label="Text"
        rows={4}
        maxLength={MAX_RECOMMENDATION_BODY_CHARS}
        value={body}
        onCommit={setBody}
      />
      <TextField
        label="Author"
        maxLength={MAX_FIRM_NAME_CHARS}
        value={authoredBy}
        onCommit={setAuthor}
      />
      <div>
        <Button onClick={add}>Add recommendation</Button>
      </div>
    </>
  );
}
