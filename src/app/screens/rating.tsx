export { PassengerRatingScreen as default } from '../../post_ride/rating/rating_screen';
