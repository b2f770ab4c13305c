/*
 * Russian pilot texts are the English object itself, typed to hold every pilot key.
 */
import type { PilotTexts } from '../text_keys';
import { enPilotTexts } from './en';

export const ruPilotTexts: PilotTexts = enPilotTexts;
