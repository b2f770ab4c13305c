import type { OnBackButton } from './back_button.types';
import { simulatedPhone } from './browser_phone/phone.web';

export const onBackButton: OnBackButton = simulatedPhone.app.onBack;
