export { PassengerProfileDetailsScreen as default } from '../../account/profile/profile_details_screen';
