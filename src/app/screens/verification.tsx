export { PassengerVerificationScreen as default } from '../../account/verification/verification_screen';
