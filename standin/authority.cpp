/*
 * Makes a root certificate that signs itself and a server certificate for localhost signed by that
 * root, and loads the second with its key into a TLS server context. The constructor does it all
 * in a fixed order, since later steps need earlier ones: root, server certificate, context, and
 * last the root as PEM text. The root's private key is gone when the constructor ends, so no
 * further certificate can be issued under it.
 */
#include "standin/authority.h"

#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>
#include <fstream>
#include <memory>
#include <stdexcept>

namespace standin {
namespace {

using Key = std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)>;
using Signed = std::unique_ptr<X509, decltype(&X509_free)>;

struct Extension {
    int kind;
    const char* value;
};

Key NewKey() {
    return {EVP_EC_gen("P-256"), EVP_PKEY_free};
}

Signed Issue(const char* name, EVP_PKEY* key, X509* issuer, EVP_PKEY* issuer_key,
             std::initializer_list<Extension> extensions) {
    // Counts over all authorities in the process, so the first root gets 1 and its server
    // certificate 2.
    static long s_serial = 1;
    Signed certificate(X509_new(), X509_free);
    X509* x509 = certificate.get();
    // The field counts from zero: 2 is X.509 version 3, the one that has extensions.
    X509_set_version(x509, 2);
    ASN1_INTEGER_set(X509_get_serialNumber(x509), s_serial++);
    X509_gmtime_adj(X509_getm_notBefore(x509), -3600);
    X509_gmtime_adj(X509_getm_notAfter(x509), 30L * 24 * 3600);
    X509_set_pubkey(x509, key);
    X509_NAME_add_entry_by_txt(X509_get_subject_name(x509), "CN", MBSTRING_ASC,
                               reinterpret_cast<const unsigned char*>(name), -1, -1, 0);
    // Without an issuer the certificate names itself, which works because its subject has been set
    // by now.
    X509_set_issuer_name(x509, X509_get_subject_name(issuer != nullptr ? issuer : x509));
    X509V3_CTX context;
    X509V3_set_ctx(&context, issuer != nullptr ? issuer : x509, x509, nullptr, nullptr, 0);
    for (const Extension& extension : extensions) {
        X509_EXTENSION* made = X509V3_EXT_conf_nid(nullptr, &context, extension.kind, extension.value);
        X509_add_ext(x509, made, -1);
        // X509_add_ext stores a copy, so this one is freed here.
        X509_EXTENSION_free(made);
    }
    if (X509_sign(x509, issuer_key, EVP_sha256()) == 0) throw std::runtime_error("cannot sign a certificate");
    return certificate;
}

}  // namespace

Authority::Authority() : m_context(SSL_CTX_new(TLS_server_method())) {
    Key root_key = NewKey();
    Signed root = Issue("Stand-in test authority", root_key.get(), nullptr, root_key.get(),
                        {{NID_basic_constraints, "critical,CA:TRUE"},
                         {NID_key_usage, "critical,keyCertSign,cRLSign"},
                         {NID_subject_key_identifier, "hash"}});
    Key server_key = NewKey();
    Signed server =
        Issue("localhost", server_key.get(), root.get(), root_key.get(),
              {{NID_subject_alt_name, "DNS:localhost,IP:127.0.0.1"}, {NID_ext_key_usage, "serverAuth"}});
    // The context takes references of its own to both, so the local pointers may go at the end.
    if (SSL_CTX_use_certificate(m_context, server.get()) != 1 ||
        SSL_CTX_use_PrivateKey(m_context, server_key.get()) != 1)
        throw std::runtime_error("cannot set up TLS");

    std::unique_ptr<BIO, decltype(&BIO_free)> text(BIO_new(BIO_s_mem()), BIO_free);
    PEM_write_bio_X509(text.get(), root.get());
    char* data;
    long size = BIO_get_mem_data(text.get(), &data);
    m_certificate.assign(data, static_cast<size_t>(size));
}

Authority::~Authority() {
    SSL_CTX_free(m_context);
}

void Authority::SaveCertificate(const std::string& path) const {
    std::ofstream file(path, std::ios::binary | std::ios::trunc);
    file << m_certificate;
    if (!file.flush()) throw std::runtime_error("cannot write " + path);
}

}  // namespace standin
