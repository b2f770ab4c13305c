/*
 * Russian passenger texts are the English object itself; its type leaves out the failure keys.
 */
import type { RuPassengerTexts } from '../text_keys';
import { enPassengerTexts } from './en';

export const ruPassengerTexts: RuPassengerTexts = enPassengerTexts;
