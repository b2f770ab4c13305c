export { CompleteProfileScreen as default } from '../../sign_in/complete_profile_screen';
