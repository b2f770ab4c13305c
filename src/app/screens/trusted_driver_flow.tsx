export { TrustedDriverFlowScreen as default } from '../../account/trusted_drivers/offer_flow_screen';
