import type { ActionTexts } from '../text_keys';
import { enActionTexts } from './en';

export const esActionTexts: ActionTexts = enActionTexts;
