import type { WithId } from '#domain/cloud/values';
import type { Order } from '#domain/order/order';
import type { GeocodingResponse } from '#domain/places/geocoding';
import type { Address } from '#domain/user/address';
import type { SignInMode, User } from '#domain/user/user';

export interface UserTopics
  extends SigningInTopics, ProfileTopics, PeopleTopics, AddressTopics, OrderListTopics {}

/** What follows a sign-in. Somebody new is asked who they are. */
interface SigningInTopics {
  'user:userAlreadyExists': [uid: string];
  'user:userCreatedSuccessfully': [
    uid: string,
    name: string,
    email: string,
    phoneNo: string,
    mode: SignInMode,
  ];
  'user:updateNameOfNewUser': [
    name: string,
    email: string,
    uid: string,
    phoneNo: string,
    birthday: string,
    gstNo: string,
    customInput: string,
  ];
  'user:updateNameOfNewUserSuccess': [];
}

/** The person who is signed in. */
interface ProfileTopics {
  'user:getUserInfo': [];
  /** Undefined when the person has no record. */
  'user:publishUserInfo': [user: WithId<User> | undefined];
  /** With the mode "return", only the service's own caller gets the record. Without a uid: one's own. */
  'user:getUserDetails': [mode: 'event' | 'return', uid?: string];
  'user:publishUserDetails': [user: WithId<User> | undefined];
  'user:updateUserDetails': [name: string, email: string, birthday: string, role: string | undefined];
  'user:updateUserDetailsSuccess': [];
  'user:addUserImage': [dataUrl: string];
  'user:uploadProdilePicSuccess': [url: string];
  'user:uploadProdilePicFailure': [];
  'user:acceptTermsAndConds': [uid: string];
  'user:termsAndCondsAcceptedSuccess': [];
  'user:setActiveVacation': [vacations: User['vacations']];
  'user:vacationsSuccess': [];
  'user:getVacationsDetails': [];
  'user:publishVacationsDetails': [vacations: User['vacations'] | undefined, name: string | undefined];
  'user:setPaytmNo': [phoneNo: string];
  'user:setPaytmNoSuccess': [];
  'user:setPhonePeNo': [phoneNo: string];
  'user:setPhonePeNoSuccess': [];
  'user:setUpiId': [upiId: string];
  'user:setUpiIdSuccess': [];
}

/** What administrators do with people. After each of these the lists of people are asked for again. */
interface PeopleTopics {
  /** The role as the screen calls it: "admin", "user" or "delivery agent". */
  'user:changeRole': [role: string, uid: string];
  'user:changeRoleSuccess': [role: string];
  'user:changeSubRole': [subRole: string, uid: string, name: string];
  'user:changeSubRoleSuccess': [message: string];
  'user:blockUser': [uid: string];
  'user:userBlockedSuccessfully': [];
  'user:unblockUser': [uid: string];
  'user:userUnblockedSuccessfully': [];
  'user:blockAndDeleteData': [uid: string];
  'user:userBlockedAndDeleteDataSuccessfully': [];
  'user:setDefaultDeliveryAgentToUser': [agentUid: string, uid: string];
  'user:setDefaultDeliveryAgentToUserSuccess': [];
  /** Told again after every change. */
  'user:getAllDeliveryAgents': [];
  'user:publishAllDeliveryAgents': [agents: WithId<User>[]];
  'user:noDeliveryAgents': [];

  'user:getUsersForAdminUsers': [];
  'user:getAgentsForAdminUsers': [];
  'user:getAdminsForAdminUsers': [];
}

/** The address book of the person who is signed in. Every type but "billing" means a delivery address. */
interface AddressTopics {
  /** Newest first, told again after every change; a new request replaces the earlier one. */
  'user:getAllSavedAddresses': [];
  'user:publishAllSavedAddresses': [addresses: WithId<Address>[]];
  'user:saveNewAddress': [address: Address, type: string | undefined];
  'user:newAddressSaved': [];
  'user:editSavedAddress': [address: WithId<Address>, type: string | undefined];
  'user:addressEditSuccess': [];
  'user:deleteAddress': [address: WithId<Address>];
  'user:deleteAddressSuccess': [];
  'user:getAddressFromLatLng': [lat: number, lng: number];
  'user:addressValueFromLatLng': [answer: GeocodingResponse];
  'user:errorInGettingAddress': [];
}

/** Lists are told whole, newest first, and again after every change of one of their first orders. */
interface OrderListTopics {
  /** By the number that people know. */
  'user:getOrderDetailsWithOrderId': [orderId: number];
  'user:publishOrderDetailsWithOrderId': [orders: WithId<Order>[]];
  /** Without a uid: one's own. */
  'user:getAllOrdersOfUser': [uid?: string];
  'user:publishAllOrdersOfUser': [orders: WithId<Order>[]];
  'user:noOrderHistoryOfUser': [];

  /** Orders that the shop has still to do with. */
  'user:getPendingOrdersForAdmin': [];
  'user:loadMorePendingOrdersForAdmin': [];
  'user:publishPendingOrdersForAdmin': [orders: WithId<Order>[]];
  'user:noPendingOrdersForAdmin': [];
  'user:noMorePendingOrdersForAdmin': [];
  'user:getCompletedOrdersForAdmin': [];
  'user:loadMoreCompletedOrdersForAdmin': [];
  'user:publishCompletedOrdersForAdmin': [orders: WithId<Order>[]];
  'user:noCompletedOrdersForAdmin': [];
  'user:noMoreCompletedOrdersForAdmin': [];
  'user:getProductsNeedToDeliverForAdmin': [];
  'user:loadMoreProductsNeedToDeliverForAdmin': [];
  'user:publishProductsNeedToDeliverForAdmin': [orders: WithId<Order>[]];
  'user:noMoreProductsNeedToDeliverForAdmin': [];
}
