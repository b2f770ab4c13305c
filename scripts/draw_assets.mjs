// Draws the app's pictures from their vector sources: `node scripts/draw_assets.mjs [source]`.
import { execFileSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { chromium } from '@playwright/test';
import { findChromium } from './lib/chromium.mjs';

const design = 'design/orva-passenger-v2/';
const pictures = [
  ['midnight', `${design}orva-midnight-background.png`, 540, 1080],
  ['ribbon', `${design}energy-ribbon-wide.png`, 840, 540],
  ['gift', `${design}bonus-gift-orb.png`, 480, 480],
  ['rides', `${design}empty-rides.png`, 720, 400],
  ['messages', `${design}empty-messages.png`, 720, 400],
  ['places', `${design}empty-saved-places.png`, 720, 400],
  ['market', 'design/tondari-market.jpg', 960, 320],
  ['driver-direction', 'navigation/canonical-driver-direction.png', 100, 100],
  ['mark', 'icon.png', 1024, 1024, '#030A12'],
  ['mark', 'adaptive-icon.png', 1024, 1024],
  ['mark', 'splash.png', 512, 512],
  ['mark', 'favicon.png', 64, 64],
  ['notification', 'notification-icon.png', 96, 96],
  ['market-mark', 'market-icon.png', 1024, 1024, '#FFD43B'],
  ['market-mark', 'market-adaptive-icon.png', 1024, 1024],
  ['market-mark', 'market-splash.png', 512, 512],
];

const browser = await chromium.launch({ executablePath: await findChromium() });
for (const [source, target, width, height, background = 'transparent'] of pictures) {
  if (process.argv[2] && process.argv[2] !== source) continue;
  const page = await browser.newPage({ viewport: { width, height } });
  const svg = readFileSync(`assets/source/${source}.svg`, 'utf8').replace(/width="\d+" height="\d+"/, '');
  await page.setContent(
    `<body style="margin:0;background:${background}"><style>svg{width:100vw;height:100vh;display:block}</style>${svg}`,
  );
  await page.screenshot({ path: `assets/${target}`, omitBackground: true });
  await page.close();
  if (!target.endsWith('.png')) continue;
  execFileSync('pngquant', ['--force', '--skip-if-larger', '--ext', '.png', '--quality', '70-95', `assets/${target}`]);
}
await browser.close();
