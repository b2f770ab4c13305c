// Writes the shop's icons from lucide's, each as one path: node scripts/make_icons.mjs
import { writeFileSync } from 'node:fs';
import { icons } from 'lucide';

const NAMES = `arrow-left arrow-right arrow-up-right badge-check barcode bell boxes building2 calendar-days camera check
chevron-down chevron-left chevron-right circle-alert circle-check circle-help clipboard-check clock copy credit-card
ellipsis external-link eye-off eye file-text filter hand-coins hand-helping heart history house image-off image languages
layout-grid leaf link locate-fixed lock-keyhole log-out map-pin map menu message-circle minus navigation package-check
package pencil phone plus qr-code receipt-text refresh-cw scan-line search settings share2 shield-check shopping-bag
shopping-basket sliders-horizontal sparkles store tag trash2 triangle-alert truck undo2 user-round users-round wallet
wifi-off x zoom-in`.split(/\s+/);

const outlines = {
  // A path that begins with a relative move counts from the origin, not from the end of the one before it.
  path: ({ d }) => (d.startsWith('m') ? `M0 0${d}` : d),
  line: ({ x1, y1, x2, y2 }) => `M${x1} ${y1}L${x2} ${y2}`,
  // In path data, pairs that follow a move are lines: 'M1 2 3 4' draws from 1,2 to 3,4.
  polyline: ({ points }) => `M${points}`,
  polygon: ({ points }) => `M${points}z`,
  // Two half circles from the leftmost point, since an arc that ends where it starts draws
  // nothing. With a centre of 12,12 and r 10 it starts at 2,12, goes to 22,12 and back.
  circle: ({ cx, cy, r }) => `M${cx} ${cy}m-${r} 0a${r} ${r} 0 1 0 ${2 * r} 0a${r} ${r} 0 1 0-${2 * r} 0`,
  rect({ x, y, width, height, rx: r = 0 }) {
    // The straight parts between the corners: a width of 18 with r 2 leaves 14. Without `rx` the
    // corners shrink to nothing.
    const [across, down, corner] = [width - 2 * r, height - 2 * r, `a${r} ${r} 0 0 1`];
    return `M${x} ${y}m${r} 0h${across}${corner} ${r} ${r}v${down}${corner}-${r} ${r}h-${across}${corner}-${r}-${r}v-${down}${corner} ${r}-${r}z`;
  },
};

const rows = NAMES.map((name) => {
  // 'arrow-up-right' is looked up as 'ArrowUpRight'. An unknown name throws at `shapes.map`,
  // before the icon file is touched.
  const shapes = icons[name.replace(/(?:^|-)(.)/g, (_, letter) => letter.toUpperCase())];
  // The outlines can be strung together because each starts with an absolute move.
  return `  '${name}': '${shapes.map(([kind, shape]) => outlines[kind](shape)).join('')}',`;
});
writeFileSync(
  new URL('../src/visual_kit/shop/icon_paths.ts', import.meta.url),
  `// Written by scripts/make_icons.mjs from lucide (ISC licence, see assets/source/lucide.license.txt).
/** Outlines in a box of 24 by 24. */
export const orvaIcons = {\n${rows.join('\n')}\n};\n\nexport type OrvaIconName = keyof typeof orvaIcons;\n`,
);
