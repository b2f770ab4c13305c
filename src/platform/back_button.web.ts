import type { OnBackButton } from './back_button.types';
import { simulatedPhone } from './simulated_phone.web';

export const onBackButton: OnBackButton = simulatedPhone.app.onBack;
