/**
 * Whether a text has the form of a CSS color: a name, a hexadecimal number, `rgb()` or `hsl()`. If
 * so, it can safely be inserted into a style sheet.
 */
export function isCssColor(value: string): boolean {
  if (HEX_COLOR.test(value)) return true;
  // Undefined means that the text is no color function at all. Empty parentheses give an empty
  // string instead, so the next line has to compare with undefined and not test for a falsy value.
  const inside = COLOR_FUNCTION.exec(value)?.[1];
  if (inside === undefined) return NAMED_COLORS.has(value.toLowerCase());
  // A comma or slash takes the spaces around it along, so "0 128 255 / 50%" gives the four parts
  // 0, 128, 255 and 50%. Two commas in a row leave an empty part, which the pattern for arguments
  // refuses.
  const parts = inside.trim().split(/\s*[,/]\s*|\s+/);
  // Three channels, with or without an alpha value.
  return [3, 4].includes(parts.length) && parts.every((part) => COLOR_FUNCTION_ARG.test(part));
}

/**
 * Three or six digits, or four or eight with alpha; five, as in `#abcde`, match no branch.
 */
const HEX_COLOR = /^#(?:[\da-f]{3,4}|[\da-f]{6}|[\da-f]{8})$/i;
/**
 * The parentheses may hold anything here, even line breaks. What they hold is judged part by part
 * in `isCssColor`.
 */
const COLOR_FUNCTION = /^(?:rgb|hsl)a?\((.*)\)$/is;
/**
 * A number with an optional exponent and unit, or `none`. A leading plus sign is refused.
 */
const COLOR_FUNCTION_ARG =
  /^(?:none|-?(?:\d+(?:\.\d*)?|\.\d+)(?:e-?\d+)?(?:%|deg|grad|rad|turn)?)$/i;

/** The color names of CSS Color Module Level 4. */
const NAMED_COLORS: ReadonlySet<string> = new Set(
  `aliceblue antiquewhite aqua aquamarine azure beige bisque black blanchedalmond blue blueviolet
  brown burlywood cadetblue chartreuse chocolate coral cornflowerblue cornsilk crimson cyan darkblue
  darkcyan darkgoldenrod darkgray darkgreen darkgrey darkkhaki darkmagenta darkolivegreen darkorange
  darkorchid darkred darksalmon darkseagreen darkslateblue darkslategray darkslategrey darkturquoise
  darkviolet deeppink deepskyblue dimgray dimgrey dodgerblue firebrick floralwhite forestgreen
  fuchsia gainsboro ghostwhite gold goldenrod gray green greenyellow grey honeydew hotpink indianred
  indigo ivory khaki lavender lavenderblush lawngreen lemonchiffon lightblue lightcoral lightcyan
  lightgoldenrodyellow lightgray lightgreen lightgrey lightpink lightsalmon lightseagreen
  lightskyblue lightslategray lightslategrey lightsteelblue lightyellow lime limegreen linen magenta
  maroon mediumaquamarine mediumblue mediumorchid mediumpurple mediumseagreen mediumslateblue
  mediumspringgreen mediumturquoise mediumvioletred midnightblue mintcream mistyrose moccasin
  navajowhite navy oldlace olive olivedrab orange orangered orchid palegoldenrod palegreen
  paleturquoise palevioletred papayawhip peachpuff peru pink plum powderblue purple rebeccapurple red
  rosybrown royalblue saddlebrown salmon sandybrown seagreen seashell sienna silver skyblue slateblue
  slategray slategrey snow springgreen steelblue tan teal thistle tomato transparent turquoise violet
  wheat white whitesmoke yellow yellowgreen`.split(/\s+/),
);
