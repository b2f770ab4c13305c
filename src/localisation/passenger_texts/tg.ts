/*
 * Tajik passenger texts are the English object itself, typed without failure and map gate keys.
 */
import type { TgPassengerTexts } from '../text_keys';
import { enPassengerTexts } from './en';

export const tgPassengerTexts: TgPassengerTexts = enPassengerTexts;
