/*
 * Spanish passenger texts are the English object itself; its type leaves out failure and map gate
 * keys.
 */
import type { EsPassengerTexts } from '../text_keys';
import { enPassengerTexts } from './en';

export const esPassengerTexts: EsPassengerTexts = enPassengerTexts;
