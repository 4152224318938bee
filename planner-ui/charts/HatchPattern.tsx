interface HatchPatternProps {
  /** Shapes are filled with `url(#id)`. */
  readonly id: string;
  readonly color: string;
}

/**
 * A fill for amounts that are missing, such as a shortfall. A chart needs it once, however many
 * shapes it fills.
 */
export function HatchPattern({ id, color }: HatchPatternProps) {
  return (
    <defs>
      <pattern
        id={id}
        width={6}
        height={6}
        patternUnits="userSpaceOnUse"
        patternTransform="rotate(45)"
      >
        <rect width={6} height={6} fill="var(--card)" />
        <line x1={0} y1={0} x2={0} y2={6} stroke={color} strokeWidth={2} />
      </pattern>
    </defs>
  );
}
