export { ActiveRideScreen as default } from '../../active_ride/active_ride_screen';
