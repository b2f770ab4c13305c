/*
 * Uzbek passenger texts are the English object itself; its type demands every passenger key.
 */
import type { UzPassengerTexts } from '../text_keys';
import { enPassengerTexts } from './en';

export const uzPassengerTexts: UzPassengerTexts = enPassengerTexts;
