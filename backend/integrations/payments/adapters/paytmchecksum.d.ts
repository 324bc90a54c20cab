declare module 'paytmchecksum' {
  export default class PaytmChecksum {
    static generateSignature(text: string, key: string): Promise<string>;
    static verifySignature(text: string, key: string, signature: string): boolean;
  }
}
