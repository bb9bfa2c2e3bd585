/**
 * Makes all text so many times as large, as the settings of a browser do: the limits in media queries, which are in `em`,
 * grow with it.
 */
export function scaleText(factor: number): void {
  const { style } = document.documentElement;
  style.fontSize = `${Number.parseFloat(style.fontSize || '100') * factor}%`;
  const rules = [...document.styleSheets].flatMap(({ cssRules }) => [...cssRules]);
  for (const rule of rules) {
    if (!(rule instanceof CSSMediaRule)) continue;
    rule.media.mediaText = rule.media.mediaText.replace(/[\d.]+(?=em)/g, (limit) => String(Number(limit) * factor));
  }
}
